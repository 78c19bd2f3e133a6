import { createLogger } from '@backend/utils/logger';
import { TIMELINE_MAX_BODY_BYTES, TIMELINE_SCHEMA_VERSION } from '@cloud/sync/limits';
import type { TimelinePushRequest } from '@cloud/sync/timeline';
import { backoffFor } from '../ledger/outboxBackoff';
import { noteCloudLibraryPaused, noteCloudLibraryWriteAccepted } from '../status/syncHealth';
import type { SyncError } from '../transport/syncError';
import { checklistSignature } from './checklist';
import type { TimelinePushOp } from './pushOp';
import type { SeatRun } from './SeatRun';

const logger = createLogger('TimelineSyncPush');

const WAITING_LOG_WINDOW_MS = 5 * 60_000;
const MAX_UNANSWERED = 20;

/** The service itself is unacceptable, so sending it again would only be refused again. */
const TERMINAL_CODES = new Set([
  'TIMELINE_TOO_LARGE',
  'CONTENT_HASH_MISMATCH',
  'BODY_INVALID',
  'ROLE_FORBIDDEN',
]);

/**
 * `waiting`: something stays queued for a later try. `overtaken`: the cloud holds a newer service than the one that was
 * edited here. `refused`: the server no longer accepts this computer for the seat, and `unclaimed` that it will once the seat
 * is claimed anew.
 */
export type DrainOutcome = 'done' | 'waiting' | 'overtaken' | 'refused' | 'unclaimed';

type QueuedPush = ReturnType<SeatRun['outbox']['takeNextBatch']>[number];

/** The entry that a push writes to. */
type Target = Pick<TimelinePushRequest, 'timelineId' | 'baseRevision'>;

const NEW_ENTRY: Target = { timelineId: null, baseRevision: 0 };

/** Sends what is queued. An edit made meanwhile replaces its row and goes out next. */
export async function drainTimelineOutbox(run: SeatRun): Promise<DrainOutcome> {
  let outcome: DrainOutcome = 'done';

  while (outcome === 'done') {
    const [row] = run.outbox.takeNextBatch(1);
    if (!row) return run.outbox.size() > 0 ? 'waiting' : 'done';

    if (!run.getConnectionId()) {
      logger.throttle('no-claim', WAITING_LOG_WINDOW_MS, 'debug', 'Timeline push held: no live seat claim');
      return 'waiting';
    }
    outcome = await pushRow(run, row);
  }
  return outcome;
}

async function pushRow(run: SeatRun, row: QueuedPush): Promise<DrainOutcome> {
  const { outbox, state } = run;
  const op = row.payload;

  if (!op || op.byteSize > TIMELINE_MAX_BODY_BYTES) {
    outbox.removeDelivered([row]);
    if (!op) return 'done';

    logger.warn('Timeline push dropped: body exceeds the wire cap', { byteSize: op.byteSize });
    state.write({ lastError: 'TIMELINE_TOO_LARGE' });
    return 'done';
  }

  let answer = await send(run, op, resolveTarget(run, op));
  if ('error' in answer && answer.error.code === 'TIMELINE_NOT_FOUND') {
    logger.info('Timeline entry gone — re-pushing as new');
    state.write({ currentTimelineId: null, currentRevision: 0 });
    answer = await send(run, op, NEW_ENTRY);
  }

  if ('error' in answer) return handleError(run, row, op, answer.error);

  outbox.removeDelivered([row]);
  if (answer.ok) {
    noteCloudLibraryWriteAccepted();
    recordAccepted(run, op, answer.data);
    return 'done';
  }

  // Refused as out of date, yet the cloud has exactly this: the answer to an earlier try was lost.
  const { current, seatRevision } = answer.conflict;
  if (current.contentHash === op.contentHash) {
    recordAccepted(run, op, { ...current, seatRevision });
    return 'done';
  }
  logger.info('Cloud timeline is newer — discarding queued push');
  return 'overtaken';
}

function send(
  { transport, state, teamId, seatId, getConnectionId }: SeatRun,
  op: TimelinePushOp,
  target: Target,
) {
  const { pushId, contentHash, serviceDate, title, itemCount, slideCount, hasOmittedScripture, body } = op;
  const earlier = state.read().unansweredHashes.filter((hash) => hash !== contentHash);
  state.write({ unansweredHashes: [...earlier, contentHash].slice(-MAX_UNANSWERED) });

  return transport.pushTimeline({
    seatId,
    request: {
      teamId,
      connectionId: getConnectionId(),
      ...target,
      pushId,
      contentHash,
      serviceDate,
      title,
      itemCount,
      slideCount,
      hasOmittedScripture,
      makeCurrent: true,
      body,
      ...(op.checklist.length > 0 && { checklist: op.checklist }),
    },
  });
}

/** A service has one entry for each day it is worked on, so the first save of a day leaves the last day's as it was. */
function resolveTarget({ state }: SeatRun, { serviceDate }: TimelinePushOp): Target {
  const { currentTimelineId, currentRevision } = state.read();
  const entry = currentTimelineId && state.getEntry(currentTimelineId);

  return entry && entry.serviceDate === serviceDate
    ? { timelineId: entry.timelineId, baseRevision: currentRevision }
    : NEW_ENTRY;
}

function recordAccepted(
  run: SeatRun,
  op: TimelinePushOp,
  accepted: { timelineId: string; revision: number; contentHash: string; seatRevision: number },
): void {
  const { timelineId, revision, contentHash, seatRevision } = accepted;
  const { serviceDate, title, itemCount, slideCount, byteSize, hasOmittedScripture } = op;

  run.pushedChecklist = checklistSignature(op.checklist);
  run.state.write(
    {
      currentTimelineId: timelineId,
      currentRevision: revision,
      lastPushedContentHash: contentHash,
      unansweredHashes: [],
      lastSeenSeatRevision: seatRevision,
      lastError: null,
    },
    [
      {
        timelineId,
        schemaVersion: TIMELINE_SCHEMA_VERSION,
        revision,
        contentHash,
        serviceDate,
        title,
        itemCount,
        slideCount,
        byteSize,
        hasOmittedScripture,
        // The server's times come with the next manifest.
        createdAt: null,
        updatedAt: null,
        deletedAt: null,
      },
    ],
  );
}

function handleError(run: SeatRun, row: QueuedPush, op: TimelinePushOp, error: SyncError): DrainOutcome {
  const { kind, code, status } = error;

  if (kind === 'denied') {
    // The push stays queued: should the seat still be this computer's after all, it is the newest service there is.
    logger.change('gate', code ?? 'forbidden', 'info', 'Timeline sync stopped by the server');
    run.state.write({ lastError: null });
    if (code !== 'SEAT_CLAIM_STALE') return 'refused';
    run.tellClaimLost();
    return 'unclaimed';
  }

  if (code && TERMINAL_CODES.has(code)) {
    logger.warn('Timeline push rejected — row dropped', { code, status, byteSize: op.byteSize });
    run.outbox.removeDelivered([row]);
    run.state.write({ lastError: code });
    return 'done';
  }

  if (kind === 'paused') noteCloudLibraryPaused();
  run.outbox.bumpAttempts([row], backoffFor);
  run.state.write({ lastError: code ?? 'SYNC_UNAVAILABLE' });

  logger.throttle('push-waiting', WAITING_LOG_WINDOW_MS, 'info', 'Timeline push waiting on the cloud', {
    kind,
    code,
    status,
    attempt: row.attempts + 1,
  });
  return 'waiting';
}
