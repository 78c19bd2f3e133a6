/*
 * Draws one library item in the sync popover and picks the single action it may have. A retry runs
 * through the caller's useBusyAction, so this row shares its busy state with the rest of the
 * popover; a song in conflict leads to the website instead. Items that fit neither case show only
 * their state and reason.
 */
import { ExternalLink } from 'lucide-react';
import type { useBusyAction } from '@/hooks/sync/useBusyAction';
import { openSignedInWebPage } from '@/services/account/openSignedInWebPage';
import { retryItem } from '@/services/sync/syncActions';
import { syncedItemName } from '@/services/sync/syncedItemName';
import { KIND_WORD } from '@/utils/sync/itemStatus';
import type { SyncPopoverModel } from '@/utils/sync/syncPopoverModel';
import { SyncRow, type SyncRowAction } from './SyncRow';
import { STATUS_ICON } from './statusIcons';

interface SyncItemRowProps extends ReturnType<typeof useBusyAction> {
  item: SyncPopoverModel['rows'][number];
  onClose(): void;
}

/** A song, deck, preset or file that has not simply synced, with the way out where there is one. */
export function SyncItemRow({ item, busyKey, run, onClose }: SyncItemRowProps) {
  const { kind, localId, status, reason, isSettled, canRetry } = item;
  // The kind is part of the key so that a song and a deck with the same localId don't both look
  // busy. Song "a" gives "song:a", and only the row with that key shows "Retrying…".
  const key = `${kind}:${localId}`;
  let action: SyncRowAction | undefined;

  // Retry is tested first, so a song in conflict that can also be retried gets the retry button
  // and not the link.
  if (canRetry) {
    action = {
      label: 'Retry',
      busyLabel: 'Retrying…',
      'data-tour': 'topbar.sync-popover.retry',
      isBusy: busyKey === key,
      run: () => run(key, () => retryItem(kind, localId)),
    };
  } else if (kind === 'song' && status === 'conflict' && window.appAPI.cloudSettings?.websiteUrl) {
    action = {
      label: 'Show me this on the website',
      icon: ExternalLink,
      'data-tour': 'topbar.sync-conflict.show-me',
      // The popover is closed first and the page is not waited for, so a slow opening does not
      // keep the popover on screen.
      run() {
        onClose();
        void openSignedInWebPage('/library/duplicates');
      },
    };
  }

  return (
    <SyncRow
      icon={STATUS_ICON[status]}
      title={`${syncedItemName(kind, localId)} · ${KIND_WORD[kind] ?? kind}`}
      detail={reason}
      isWarning={isSettled}
      action={action}
    />
  );
}
