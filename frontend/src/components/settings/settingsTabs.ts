import { BookOpen, HardDrive, Monitor, SlidersHorizontal, User, Volume2 } from 'lucide-react';
import { type ComponentType, lazy } from 'react';
import { DisplaysSettingsPanel } from '@/components/screens/settings/DisplaysSettingsPanel';
import type { Tab } from '@/components/ui';
import type { SettingsTabId } from '@/stores/workspace/modalsSlice';
import { hasAccountTab } from './account/hasAccountTab';
import { AudioSettingsPanel } from './audio/AudioSettingsPanel';
import { BiblesSettingsPanel } from './BiblesSettingsPanel';
import { GeneralSettingsPanel } from './GeneralSettingsPanel';
import { StorageSettingsPanel } from './storage/StorageSettingsPanel';

interface SettingsTab extends Tab<SettingsTabId> {
  Panel: ComponentType;
}

const TABS: SettingsTab[] = [
  { id: 'general', label: 'General', icon: SlidersHorizontal, Panel: GeneralSettingsPanel },
  { id: 'displays', label: 'Displays', icon: Monitor, Panel: DisplaysSettingsPanel },
  { id: 'audio', label: 'Audio', icon: Volume2, Panel: AudioSettingsPanel },
  { id: 'bibles', label: 'Bibles', icon: BookOpen, Panel: BiblesSettingsPanel },
  { id: 'account', label: 'Account', icon: User, Panel: lazy(() => import('./account/AccountSettingsTab')) },
  { id: 'storage', label: 'Storage', icon: HardDrive, Panel: StorageSettingsPanel },
];

export function settingsTabs(): SettingsTab[] {
  return TABS.filter(({ id }) => id !== 'account' || hasAccountTab()).map((tab) => ({
    ...tab,
    anchor: `settings.tab-${tab.id}`,
  }));
}
