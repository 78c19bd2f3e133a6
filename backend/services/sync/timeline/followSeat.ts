import { createLogger } from '@backend/utils/logger';
import type { SeatManifest } from '@cloud/sync/timeline';
import type { TimelineChangedPayload } from '@shared/bridge/sync';
import { omitLinkKeys } from '@shared/sync/timeline/canonicalTimeline';
import { decideTimelineSync, type TimelineLocalView } from '@shared/sync/timeline/decideTimelineSync';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { canonicalizeTimeline } from './canonicalizeTimeline';
import { type DrainOutcome, drainTimelineOutbox } from './drainTimelineOutbox';
import { pullTimeline } from './pullTimeline';
import { queueService } from './queueService';
import type { SeatRun } from './SeatRun';

const logger = createLogger('TimelineSyncEngine');

/** `unfinished`: the cloud could not be asked. */
type FollowOutcome = DrainOutcome | 'unfinished';

type CloudCopy = Pick<TimelineChangedPayload, 'timelineId' | 'source'> & Pick<SeatManifest, 'seatRevision'>;

type Seat = Pick<SeatManifest, 'current' | 'seatRevision'> & { etag: string | null };

/** Compares the service with the seat's, and sends this one or takes that one. `source` says what asked for it. */
export async function followSeat(run: SeatRun, source: string): Promise<FollowOutcome> {
  const seat = await readSeat(run);
  if (typeof seat === 'string') return seat;

  // The answer to that push was lost. What is here now was made on it, and nobody else has written since.
  if (run.state.read().unansweredHashes.includes(seat.current.contentHash ?? '')) bindTo(run, seat);

  const local = viewService(run, seat);
  const decision = decideTimelineSync(local, seat);
  logger.debug('Timeline sync decision', { source, action: decision.action, reason: decision.reason });
  if (local.localContentHash === (seat.current.contentHash ?? null)) bindTo(run, seat);

  switch (decision.action) {
    case 'noop':
      return 'done';
    case 'drain-outbox':
      return drainTimelineOutbox(run);
    case 'push-local-as-first':
    case 'push-local-with-links':
      queueService(run);
      return drainTimelineOutbox(run);
    case 'pull-current':
    case 'discard-outbox-then-pull':
      return takeCloudCopy(run, {
        timelineId: decision.timelineId,
        seatRevision: seat.seatRevision,
        source,
      });
  }
}

async function readSeat({ transport, state, teamId, seatId }: SeatRun): Promise<Seat | FollowOutcome> {
  const { manifestEtag, currentTimelineId, currentRevision, lastSeenSeatRevision } = state.read();

  const answer = await transport.fetchTimelineManifest({ teamId, seatId, etag: manifestEtag ?? undefined });
  if (!answer.ok) {
    const { kind, code } = answer.error;
    state.write({ lastError: code ?? 'SYNC_UNAVAILABLE' });
    return kind === 'denied' ? 'refused' : 'unfinished';
  }

  if (answer.notModified) {
    const entry = currentTimelineId ? state.getEntry(currentTimelineId) : null;
    return {
      current: {
        timelineId: currentTimelineId,
        revision: currentRevision,
        contentHash: entry?.contentHash ?? null,
      },
      seatRevision: lastSeenSeatRevision,
      etag: manifestEtag,
    };
  }

  state.write({}, answer.manifest.timelines);
  return { ...answer.manifest, etag: answer.etag };
}

/** Null when the service is empty. */
function hashOf(timeline: TimelineV3): string | null {
  return timeline.timelineOrder.length > 0 ? canonicalizeTimeline(timeline).contentHash : null;
}

function viewService({ state, outbox, readLocalTimeline }: SeatRun, { current }: Seat): TimelineLocalView {
  const { currentTimelineId, currentRevision, lastSeenSeatRevision, lastPushedContentHash } = state.read();
  const timeline = readLocalTimeline();
  const ownHash = canonicalizeTimeline(timeline).contentHash;
  // An empty service has nothing to offer. But where the cloud's is empty too, there is nothing to take either.
  const contentHash = ownHash === current.contentHash ? ownHash : hashOf(timeline);

  return {
    localContentHash: contentHash,
    localContentHashWithoutLinks:
      contentHash && contentHash !== current.contentHash
        ? canonicalizeTimeline(omitLinkKeys(timeline)).contentHash
        : null,
    hasPendingOutboxPush: outbox.size() > 0,
    lastSeenSeatRevision,
    lastPushedContentHash,
    currentEntry: currentTimelineId ? { timelineId: currentTimelineId, revision: currentRevision } : null,
  };
}

/**
 * Also once the queue has been emptied for a copy that the page has not taken yet. Asked only when the copy is here, since
 * the service may be edited while that is on its way.
 */
function describeReplaced({
  state,
  readLocalTimeline,
}: SeatRun): Pick<TimelineChangedPayload, 'replaces' | 'replacesOtherSeat'> {
  const { earlierSeatContentHash, lastPushedContentHash } = state.read();
  const localContentHash = hashOf(readLocalTimeline());
  const isInCloud = localContentHash === (lastPushedContentHash ?? earlierSeatContentHash);
  const unsent = lastPushedContentHash ? 'edits' : 'whole-service';

  return {
    replaces: localContentHash === null || isInCloud ? 'nothing' : unsent,
    replacesOtherSeat: lastPushedContentHash === null && earlierSeatContentHash !== null,
  };
}

/** Both sides agree on what the cloud has. The ETag is kept only now, since it would hide a copy that is still to come. */
function bindTo({ state }: SeatRun, { current, seatRevision, etag }: Seat): void {
  state.write({
    currentTimelineId: current.timelineId,
    currentRevision: current.revision ?? 0,
    lastPushedContentHash: current.contentHash ?? null,
    unansweredHashes: [],
    lastSeenSeatRevision: seatRevision,
    manifestEtag: etag,
    lastError: null,
  });
}

/**
 * Gives the page the cloud's copy in place of its own. Nothing is recorded until the page has confirmed it: should it
 * never do so, the copy counts as not taken, and no edit of the old service can overwrite it.
 */
async function takeCloudCopy(run: SeatRun, { seatRevision, ...copy }: CloudCopy): Promise<FollowOutcome> {
  const { state, outbox } = run;

  const result = await pullTimeline(run, copy.timelineId);
  if (!result.ok && result.code === 'TIMELINE_NOT_FOUND') {
    state.write({ currentTimelineId: null, currentRevision: 0 });
    queueService(run);
    return drainTimelineOutbox(run);
  }
  if (!result.ok) {
    state.write({ lastError: result.code });
    return result.canRetry ? 'unfinished' : 'done';
  }

  const replaced = describeReplaced(run);
  const { body: _body, checklist = [], ...entry } = result.pulled;
  outbox.purgeAll();
  // As if the seat had never been seen, so that no edit of the old service counts as newer than this copy.
  state.write({ unqueuedSaveAt: null, lastSeenSeatRevision: 0, manifestEtag: null });
  run.awaited = { service: result.timeline, entry, seatRevision, checklist };

  const { timelineOrder, slides, groups } = result.timeline;
  run.replacePageTimeline({
    kind: 'replace',
    ...copy,
    ...replaced,
    contentHash: entry.contentHash,
    timelineOrder,
    slides: [...slides],
    groups: [...groups],
    checklist,
  });
  return 'done';
}
