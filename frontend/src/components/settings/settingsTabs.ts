import { SlidersHorizontal } from 'lucide-react';
import type { ComponentType } from 'react';
import type { Tab } from '@/components/ui';
import type { SettingsTabId } from '@/stores/workspace/modalsSlice';
import { GeneralSettingsPanel } from './GeneralSettingsPanel';

interface SettingsTab extends Tab<SettingsTabId> {
  Panel: ComponentType;
}

const TABS: SettingsTab[] = [
  { id: 'general', label: 'General', icon: SlidersHorizontal, Panel: GeneralSettingsPanel },
];

export const SETTINGS_TABS = TABS.map((tab): SettingsTab => ({ ...tab, anchor: `settings.tab-${tab.id}` }));
