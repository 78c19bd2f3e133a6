/*
 * Defines the tabs of the settings dialog and decides which of them a user sees. The fixed list
 * sets their order, and each panel's module is imported on demand. Callers get a filtered copy in
 * which each tab also carries an anchor built from its id.
 */
import { BookOpen, HardDrive, Megaphone, Monitor, SlidersHorizontal, User, Volume2 } from 'lucide-react';
import type { ComponentType } from 'react';
import { loadOnDemand, type Tab } from '@/components/ui';
import type { SettingsTabId } from '@/stores/workspace/modalsSlice';
import { SUNDAY_POSTS_NAME } from '@/utils/sundayPosts/wording/postLooks';
import { hasAccountTab } from './account/hasAccountTab';

interface SettingsTab extends Tab<SettingsTabId> {
  Panel: ComponentType;
}

/** A panel is fetched when it is first opened. */
const TABS: SettingsTab[] = [
  {
    id: 'general',
    label: 'General',
    icon: SlidersHorizontal,
    Panel: loadOnDemand(async () => (await import('./GeneralSettingsPanel')).GeneralSettingsPanel),
  },
  {
    id: 'displays',
    label: 'Displays',
    icon: Monitor,
    Panel: loadOnDemand(
      async () => (await import('@/components/screens/settings/DisplaysSettingsPanel')).DisplaysSettingsPanel,
    ),
  },
  {
    id: 'audio',
    label: 'Audio',
    icon: Volume2,
    Panel: loadOnDemand(async () => (await import('./audio/AudioSettingsPanel')).AudioSettingsPanel),
  },
  {
    id: 'bibles',
    label: 'Bibles',
    icon: BookOpen,
    Panel: loadOnDemand(async () => (await import('./BiblesSettingsPanel')).BiblesSettingsPanel),
  },
  {
    id: 'account',
    label: 'Account',
    icon: User,
    Panel: loadOnDemand(async () => (await import('./account/AccountSettingsTab')).default),
  },
  {
    id: 'storage',
    label: 'Storage',
    icon: HardDrive,
    Panel: loadOnDemand(async () => (await import('./storage/StorageSettingsPanel')).StorageSettingsPanel),
  },
  {
    id: 'sundayposts',
    label: SUNDAY_POSTS_NAME,
    icon: Megaphone,
    Panel: loadOnDemand(
      async () => (await import('@/components/sundayPosts/options/OptionsPanel')).OptionsPanel,
    ),
  },
];

export function settingsTabs({ hasPosts }: { hasPosts: boolean }): SettingsTab[] {
  // Two tabs are conditional and the rest always show. With no account tab and no posts, five of
  // the seven remain.
  const isShown = ({ id }: SettingsTab) =>
    (id !== 'account' || hasAccountTab()) && (id !== 'sundayposts' || hasPosts);
  // The tab "audio" gets the anchor "settings.tab-audio". The spread leaves the shared list
  // unchanged and keeps the same Panel reference, so calling this again on a render does not
  // remount an open panel.
  return TABS.filter(isShown).map((tab) => ({ ...tab, anchor: `settings.tab-${tab.id}` }));
}
