import { randomUUID } from 'node:crypto';
import type { MediaIndexRow } from '@backend/services/media/mediaIndex/indexRecords';
import type { CloudMedia } from '../cloudList/CloudMedia';
import type { MediaData, MediaDisplayOp } from '../engine/MediaContext';

type DisplayQueue = Pick<MediaData, 'displayOutbox'>;

/** What the operator has set must not become a mere suggestion while it waits. */
export function queueDisplay(
  { displayOutbox }: DisplayQueue,
  { localId, onlyIfUnset }: MediaDisplayOp,
): void {
  const waiting = displayOutbox.peekByCoalesceKey(localId)?.payload;
  const op = { localId, onlyIfUnset: onlyIfUnset && waiting?.onlyIfUnset !== false };
  displayOutbox.enqueue(randomUUID(), op, localId);
}

export function hasQueuedDisplay({ displayOutbox }: DisplayQueue, localId: string): boolean {
  return displayOutbox.peekByCoalesceKey(localId) !== null;
}

/** What was set here before the file was in the cloud, for as long as the church has no opinion of its own. */
export function offerDisplay(
  queue: DisplayQueue,
  local: Pick<MediaIndexRow, 'id' | 'rotation' | 'aspectBehavior'> | null,
  { display }: Pick<CloudMedia, 'display'> = { display: {} },
): void {
  const isOwed =
    (local?.rotation && display.rotation === undefined) || (local?.aspectBehavior && !display.aspectBehavior);
  if (local && isOwed) queueDisplay(queue, { localId: local.id, onlyIfUnset: true });
}
