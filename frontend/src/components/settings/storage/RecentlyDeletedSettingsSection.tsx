/*
 * Shows how much the recently deleted items take up and lets the user look through them or empty
 * them at once. Counts and usage come from a shared store, which is refreshed when the section
 * mounts. Reviewing opens a dialog held in local state, while emptying runs as a transition that
 * keeps its button in the loading state.
 */
import { MAX_TRASH_BYTES, RETENTION_DAYS } from '@shared/config/recentlyDeletedRetention';
import { countOf } from '@shared/utils/countOf';
import { formatByteSize } from '@shared/utils/formatByteSize';
import { Trash2 } from 'lucide-react';
import { useEffect, useState, useTransition } from 'react';
import { RecentlyDeletedDialog } from '@/components/library/trash/RecentlyDeletedDialog';
import { Button, SettingsRow, SettingsSection } from '@/components/ui';
import { emptyRecentlyDeleted } from '@/services/library/recentlyDeletedActions';
import { useRecentlyDeletedStore } from '@/stores/library/recentlyDeletedStore';

export function RecentlyDeletedSettingsSection() {
  const { counts, usageBytes, refreshCounts } = useRecentlyDeletedStore();
  const [isReviewing, setReviewing] = useState(false);
  // The click handler passes an async action and awaits the emptying inside it, so isEmptying
  // stays true until that work has settled.
  const [isEmptying, startEmptying] = useTransition();
  // React takes an effect's return value for a cleanup function, so void drops the promise.
  useEffect(() => void refreshCounts(), [refreshCounts]);

  // Counts of 2, 1 and 0 give 3 items. A total of 0 disables both buttons and replaces the usage
  // text.
  const total = counts.media + counts.slide + counts.song;

  return (
    <>
      <SettingsSection
        title="Recently deleted"
        description={`Deleted items are kept for ${RETENTION_DAYS} days, photos and videos up to ${formatByteSize(MAX_TRASH_BYTES)}.`}
      >
        <SettingsRow
          label="On this computer"
          description={
            total === 0
              ? 'Nothing waiting to be deleted.'
              : `Using ${formatByteSize(usageBytes)} across ${countOf(total, 'item')}.`
          }
          control={
            <>
              <Button
                size="sm"
                variant="secondary"
                disabled={total === 0}
                data-tour="settings.storage-recently-deleted"
                onClick={() => setReviewing(true)}
              >
                Review
              </Button>
              <Button
                size="sm"
                variant="danger"
                icon={Trash2}
                disabled={total === 0}
                loading={isEmptying}
                data-tour="settings.storage-empty-trash"
                onClick={() => startEmptying(async () => void (await emptyRecentlyDeleted(undefined, total)))}
              >
                Empty now
              </Button>
            </>
          }
        />
      </SettingsSection>
      <RecentlyDeletedDialog open={isReviewing} onClose={() => setReviewing(false)} />
    </>
  );
}
