import { canonicalizeTimeline } from './canonicalizeTimeline';
import { checklistSignature } from './checklist';
import { createPushOp, TIMELINE_PUSH_COALESCE_KEY, type TimelinePushOp } from './pushOp';
import type { SeatRun } from './SeatRun';

/** Queues the service as it stands on disk, whatever the cloud has. */
export function queueService(run: SeatRun): void {
  enqueue(run, readService(run, new Date()));
}

/** Queues what was saved since the last time, unless the cloud has exactly that. */
export function queueSavedService(run: SeatRun): void {
  const { unqueuedSaveAt, lastPushedContentHash } = run.state.read();
  if (unqueuedSaveAt === null) return;

  const op = readService(run, new Date(unqueuedSaveAt));
  if (op.contentHash !== lastPushedContentHash || checklistSignature(op.checklist) !== run.pushedChecklist) {
    enqueue(run, op);
    return;
  }

  // An edit that still waits has been undone since, and must not go up.
  run.outbox.purgeAll();
  run.state.write({ unqueuedSaveAt: null });
}

function readService(run: SeatRun, savedAt: Date): TimelinePushOp {
  return createPushOp(canonicalizeTimeline(run.readLocalTimeline()), run.readLocalChecklist(), savedAt);
}

function enqueue({ outbox, state }: SeatRun, op: TimelinePushOp): void {
  outbox.enqueue(op.pushId, op, TIMELINE_PUSH_COALESCE_KEY);
  state.write({ unqueuedSaveAt: null });
}
