import type { MediaContext } from '../engine/MediaContext';
import { MEDIA_OUTBOX_OPTIONS } from '../engine/mediaLedger';
import { byUrgency, type Transfer } from '../transfer/transferOrder';

/** An upload or a delete that is queued. */
export interface Errand extends Transfer {
  row: ReturnType<MediaContext['outbox']['takeNextBatch']>[number];
  /** The cloud has forgotten what had gone up of it, and may do so again. */
  beginsAnew: boolean;
}

/** What is to be sent now, in its order. A delete is only a word, so none waits. */
export function planErrands({ outbox, sessions, needs, library }: MediaContext): Errand[] {
  const serviceIds = new Set(needs.readServiceIds());
  const begun = new Set(sessions.list());
  const bytesOf = library.index.readSizes();

  return outbox
    .takeNextBatch(MEDIA_OUTBOX_OPTIONS.cap)
    .map((row): Errand => {
      const { payload } = row;
      if (payload?.op !== 'upload') return { row, isUrgent: true, bytes: 0, beginsAnew: false };
      const { localId } = payload;
      return {
        row,
        isUrgent: serviceIds.has(localId),
        bytes: bytesOf.get(localId) ?? 0,
        beginsAnew: begun.has(localId) && sessions.beginsAnew(localId),
      };
    })
    .sort((a, b) => Number(a.beginsAnew) - Number(b.beginsAnew) || byUrgency(a, b));
}
