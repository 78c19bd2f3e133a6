/*
 * Keeps the stored media rows and the queue of uploads and deletes in step with each other. Each
 * file has one key for its upload and another for its delete, both built from its local id, so the
 * queue can be asked what waits for that file. Queuing a delete takes a waiting upload out first,
 * while queuing an upload leaves a waiting delete alone.
 */
import { randomUUID } from 'node:crypto';
import { DAY_MS } from '@shared/utils/durations';
import type { LibrarySyncRowState } from '../../ledger/librarySyncRow';
import type { MediaContext, MediaData, MediaOutboxOp } from './MediaContext';

export const MEDIA_OUTBOX_OPTIONS = {
  tableName: 'media_outbox',
  dedupColumn: 'op_id',
  /** More than the largest library has files: none that waits may be dropped. */
  cap: 100_000,
  pruneAgeMs: 7 * DAY_MS,
  coalescing: true,
};

export const MEDIA_DISPLAY_OUTBOX_OPTIONS = {
  ...MEDIA_OUTBOX_OPTIONS,
  tableName: 'media_display_outbox',
  cap: 500,
};

interface MediaLedgerRow {
  localId: string;
  itemId: string | null;
  lastSyncedHash: string | null;
  /** Null for a file of the cloud that is not here. */
  localHash: string | null;
  state: LibrarySyncRowState;
  lastError?: string | null;
}

/** The one way in which media sync writes a whole row. A cloud item belongs to one file only. */
export function upsertMediaLedgerRow(
  { state, onMediaCloudIdsChanged }: Pick<MediaContext, 'state' | 'onMediaCloudIdsChanged'>,
  { lastError = null, ...row }: MediaLedgerRow,
): void {
  const stored = state.getByLocalId('media', row.localId);
  const holder = row.itemId ? state.getByItemId(row.itemId) : null;
  // The other file's row must go before the write below, or two rows would claim the same cloud
  // item for a moment.
  if (holder && holder.localId !== row.localId) state.deleteByLocalId('media', holder.localId);

  // A retry time already set survives the write, but an old error does not: lastError becomes null
  // unless the caller passes one.
  state.upsert({
    ...row,
    lastError,
    kind: 'media',
    serverRevision: 0,
    teamRevision: 0,
    conflictOf: null,
    conflictAnnounced: false,
    nextRetryAt: stored?.nextRetryAt ?? null,
    updatedAt: Date.now(),
  });
  // No row and a row without an item count alike: a first write with a null itemId announces
  // nothing, but null to an id, or one id to another, does.
  if ((stored?.itemId ?? null) !== row.itemId) onMediaCloudIdsChanged();
}

const uploadKey = (localId: string) => `media:${localId}`;
const deleteKey = (localId: string) => `media-delete:${localId}`;

export function enqueueUpload({ outbox }: Pick<MediaData, 'outbox'>, localId: string): void {
  outbox.enqueue(randomUUID(), { op: 'upload', localId }, uploadKey(localId));
}

export function enqueueDelete(
  { outbox }: Pick<MediaData, 'outbox'>,
  op: MediaOutboxOp & { op: 'delete' },
): void {
  const upload = outbox.peekByCoalesceKey(uploadKey(op.localId));
  if (upload) outbox.removeByIds([upload.id]);
  outbox.enqueue(randomUUID(), op, deleteKey(op.localId));
}

export function hasQueuedUpload({ outbox }: Pick<MediaData, 'outbox'>, localId: string): boolean {
  return outbox.peekByCoalesceKey(uploadKey(localId)) !== null;
}

export function hasQueuedDelete({ outbox }: Pick<MediaData, 'outbox'>, localId: string): boolean {
  return outbox.peekByCoalesceKey(deleteKey(localId)) !== null;
}
