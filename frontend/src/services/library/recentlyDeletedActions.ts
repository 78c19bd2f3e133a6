/*
 * Restores, purges and empties the contents of the trash through `window.trashAPI`, then reloads
 * the store behind the Recently Deleted list. Each exported action resolves to true only when the
 * trash reports full success. False means that there was nothing to do, that the user declined, or
 * that a failure was already shown as an error notification. A call that rejects is not caught
 * here and reaches the caller.
 */
import type { LibraryKind, RecentlyDeletedEntry } from '@shared/trash/trashTypes';
import { useRecentlyDeletedStore } from '@/stores/library/recentlyDeletedStore';
import { notify, notifyError } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';
import { countPhrase, LOCAL_LISTS } from './libraryKinds';

const SOURCE = 'recentlyDeletedActions';

const log = createRendererLogger(SOURCE);

const refresh = (scope?: LibraryKind) => useRecentlyDeletedStore.getState().refresh(scope);

/**
 * The literal `false` return type lets an action report its failure and answer its caller in one
 * statement.
 */
function failed(message: string, description: string, code: string): false {
  notifyError(message, { description, code, source: SOURCE });
  return false;
}

function confirmForGood(title: string): Promise<boolean> {
  return notify.confirm({
    title,
    message: 'This cannot be undone.',
    confirmLabel: 'Delete Permanently',
    danger: true,
  });
}

/** `scope` is the kind that the open list shows; none means all. */
export async function restoreDeletedItem(
  { kind, id }: RecentlyDeletedEntry,
  scope?: LibraryKind,
): Promise<boolean> {
  const reply = await window.trashAPI.restore(kind, [id]);
  // The reply can succeed as a whole and still name the id among the failed ones, so both are
  // checked.
  if (!reply.success || reply.failed.length > 0) {
    log.error('Restore failed', { kind });
    return failed(
      'Restore failed',
      'The item is still in Recently Deleted. Please try again.',
      'TRASH_RESTORE_FAILED',
    );
  }

  // The item leaves one list and joins another, so the library list of its kind and the trash list
  // reload together. True is answered only after both are done.
  await Promise.all([LOCAL_LISTS[kind].restoreLocal(), refresh(scope)]);
  return true;
}

export async function purgeDeletedItem(
  { kind, id, name }: RecentlyDeletedEntry,
  scope?: LibraryKind,
): Promise<boolean> {
  if (!(await confirmForGood(`Delete "${name}" permanently?`))) return false;

  const reply = await window.trashAPI.purge(kind, [id]);
  if (!reply.success || reply.failed.length > 0) {
    log.error('Purge failed', { kind });
    return failed('Delete failed', 'The item could not be removed. Please try again.', 'TRASH_PURGE_FAILED');
  }

  await refresh(scope);
  return true;
}

export async function emptyRecentlyDeleted(kind: LibraryKind | undefined, count: number): Promise<boolean> {
  // The zero check comes first, so an empty trash answers false without opening a dialog.
  if (count === 0 || !(await confirmForGood(`Permanently delete ${countPhrase(kind, count)}?`))) return false;

  const reply = await window.trashAPI.emptyAll(kind);
  // Also after a failure: some of the items may have gone.
  await refresh(kind);
  if (!reply.success) {
    log.error('Empty all failed', { kind: kind ?? 'all' });
    return failed(
      'Empty failed',
      'Recently Deleted could not be emptied. Please try again.',
      'TRASH_EMPTY_FAILED',
    );
  }

  log.info('Recently Deleted emptied by user', { kind: kind ?? 'all', count });
  return true;
}
