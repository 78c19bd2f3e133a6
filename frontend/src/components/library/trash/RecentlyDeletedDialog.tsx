/*
 * Lists deleted items, of one kind or of all, and lets the operator restore or purge one or empty
 * the whole list. The rows come from a shared store that is refreshed on opening, and each action
 * runs through one wrapper that locks the buttons until it is done.
 */
import { MAX_TRASH_BYTES, RETENTION_DAYS } from '@shared/config/recentlyDeletedRetention';
import type { LibraryKind } from '@shared/trash/trashTypes';
import { formatByteSize } from '@shared/utils/formatByteSize';
import { Trash2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button, EmptyState, LoadingState, Modal } from '@/components/ui';
import {
  emptyRecentlyDeleted,
  purgeDeletedItem,
  restoreDeletedItem,
} from '@/services/library/recentlyDeletedActions';
import { useRecentlyDeletedStore } from '@/stores/library/recentlyDeletedStore';
import { RecentlyDeletedRow } from './RecentlyDeletedRow';

interface RecentlyDeletedDialogProps {
  open: boolean;
  onClose(): void;
  /** Left out, all kinds are listed. */
  kind?: LibraryKind;
}

export function RecentlyDeletedDialog({ open, onClose, kind }: RecentlyDeletedDialogProps) {
  const { items, loading, refresh } = useRecentlyDeletedStore();
  const [isBusy, setBusy] = useState(false);

  // Runs on each opening, and again if the kind changes while open. A closed dialog fetches
  // nothing.
  useEffect(() => {
    if (open) void refresh(kind);
  }, [open, kind, refresh]);

  // Gives back a click handler and does not start the action itself. The single flag covers every
  // row and Empty All, and finally clears it after a failure too, so the buttons cannot stay
  // locked by a rejected action.
  const alone = (action: () => Promise<unknown>) => () => {
    setBusy(true);
    void action().finally(() => setBusy(false));
  };

  // Items are tested before loading, so a refresh keeps the present rows on screen. Row keys join
  // kind and id, which keeps a song and a slide with the same id apart.
  return (
    <Modal
      {...{ open, onClose }}
      layer="high"
      title="Recently Deleted"
      description={`Items stay here for ${RETENTION_DAYS} days, then delete themselves. Above ${formatByteSize(MAX_TRASH_BYTES)} of photos and videos, the oldest go sooner.`}
      actions={
        items.length > 0 ? (
          <Button
            size="sm"
            variant="danger"
            icon={Trash2}
            disabled={isBusy}
            data-tour="library.recently-deleted-empty"
            onClick={alone(() => emptyRecentlyDeleted(kind, items.length))}
          >
            Empty All
          </Button>
        ) : undefined
      }
    >
      {items.length > 0 ? (
        <ul className="divide-y">
          {items.map((entry) => (
            <RecentlyDeletedRow
              key={`${entry.kind}:${entry.id}`}
              entry={entry}
              disabled={isBusy}
              onRestore={alone(() => restoreDeletedItem(entry, kind))}
              onPurge={alone(() => purgeDeletedItem(entry, kind))}
            />
          ))}
        </ul>
      ) : loading ? (
        <LoadingState label="Loading…" />
      ) : (
        <EmptyState icon={Trash2} title="Nothing here." />
      )}
    </Modal>
  );
}
