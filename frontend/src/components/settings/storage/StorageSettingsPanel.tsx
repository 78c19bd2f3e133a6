/*
 * Stacks the download setting above the recently deleted items; both sections fetch their own
 * data, so nothing is passed down.
 */
import { SettingsPanelStack } from '@/components/ui';
import { DownloadEverythingSection } from './DownloadEverythingSection';
import { RecentlyDeletedSettingsSection } from './RecentlyDeletedSettingsSection';

export function StorageSettingsPanel() {
  return (
    <SettingsPanelStack>
      <DownloadEverythingSection />
      <RecentlyDeletedSettingsSection />
    </SettingsPanelStack>
  );
}
