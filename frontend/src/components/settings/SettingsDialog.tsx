import { TabbedDialog } from '@/components/ui';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { SettingsTabId } from '@/stores/workspace/modalsSlice';
import { SETTINGS_TABS } from './settingsTabs';

export function SettingsDialog() {
  const { settingsOpen, activeSettingsTab, openSettings, closeSettings } = useUnifiedStore(
    (state) => state.modals,
  );
  const tab = SETTINGS_TABS.find(({ id }) => id === activeSettingsTab) ?? SETTINGS_TABS[0];
  if (!tab) return null;

  return (
    <TabbedDialog<SettingsTabId>
      open={settingsOpen}
      onClose={closeSettings}
      title="Settings"
      tabListLabel="Settings categories"
      closeLabel="Close settings"
      idPrefix="settings"
      tabs={SETTINGS_TABS}
      activeId={tab.id}
      onSelect={openSettings}
      alwaysShowScrollbar
    >
      <tab.Panel />
    </TabbedDialog>
  );
}
