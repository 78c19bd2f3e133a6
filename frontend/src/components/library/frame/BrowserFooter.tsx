/*
 * Shows one of two bars at the bottom of a library tab, chosen by whether anything is selected.
 * With no selection it gives the item count and a link to the deleted items of that kind. With one
 * it becomes a toolbar holding the number selected, the tab's own actions, Delete and Cancel. The
 * selection object supplies both the state and the handlers, so nothing is stored here.
 */
import type { LibraryKind } from '@shared/trash/trashTypes';
import { Trash2, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '@/components/ui';
import type { BrowserSelection } from '@/hooks/library/useBrowserSelection';
import { countPhrase } from '@/services/library/libraryKinds';
import { RecentlyDeletedLink } from '../trash/RecentlyDeletedLink';

/**
 * Looked up by kind and used as `data-tour` values. They are written out because they follow no
 * single pattern: the deleted id for media does not name its kind.
 */
const GUIDE_IDS = {
  song: { deleted: 'mediabrowser.songs-recently-deleted', remove: 'mediabrowser.songs-select-delete' },
  slide: { deleted: 'mediabrowser.slides-recently-deleted', remove: 'mediabrowser.slides-select-delete' },
  media: { deleted: 'mediabrowser.recently-deleted', remove: 'mediabrowser.media-select-delete' },
};

interface BrowserFooterProps {
  kind: LibraryKind;
  count: number;
  /**
   * While `isDeleting` is true only the Delete button is disabled; Cancel still works.
   */
  selection: BrowserSelection;
  /** The tab's own actions on a selection. */
  children?: ReactNode;
}

/** The number of items and the way to Recently Deleted; while cards are selected, what can be done to them. */
export function BrowserFooter({ kind, count, selection, children }: BrowserFooterProps) {
  // The selection alone picks the bar; `count` is not read while cards are selected.
  const selectedCount = selection.selectedIds.length;

  if (selectedCount === 0) {
    return (
      <div className="flex h-9 shrink-0 items-center justify-between gap-2 border-t pr-1.5 pl-3.5">
        <span role="status" className="shrink-0 text-caption text-tertiary tabular-nums">
          {countPhrase(kind, count)}
        </span>
        <RecentlyDeletedLink kind={kind} dataTour={GUIDE_IDS[kind].deleted} />
      </div>
    );
  }

  return (
    <div
      role="toolbar"
      aria-label="Selection"
      className="flex h-9 shrink-0 items-center gap-0.5 border-t bg-accent-soft pr-1.5 pl-3.5"
    >
      <span
        role="status"
        className="mr-auto truncate text-caption font-semibold text-accent-text tabular-nums"
      >
        {selectedCount} selected
      </span>
      {children}
      <IconButton
        icon={Trash2}
        size="sm"
        status="danger"
        label="Delete"
        data-tour={GUIDE_IDS[kind].remove}
        disabled={selection.isDeleting}
        onClick={selection.deleteSelected}
      />
      <IconButton icon={X} size="sm" label="Cancel" onClick={selection.clear} />
    </div>
  );
}
