import { createLogger } from '@backend/utils/logger';
import type { LibraryPushItem, LibraryPushResult } from '@cloud/sync/library';
import { LIBRARY_BATCH_SIZE } from '@cloud/sync/limits';
import { LIBRARY_ERROR_CODES } from '../../ledger/librarySyncRow';
import { backoffFor } from '../../ledger/outboxBackoff';
import { noteCloudLibraryPaused, noteCloudLibraryWriteAccepted } from '../../status/syncHealth';
import type { SyncError } from '../../transport/syncError';
import {
  type EngineContext,
  enqueueUpsert,
  hasQueuedUpsert,
  isBodyStateRow,
  itemKey,
} from '../engine/EngineContext';
import { materializeRemoteItem } from '../pull/materialize';
import { applyMissing, pullAndApply } from '../pull/pullItems';
import { type DrainSummary, emptyDrainSummary } from './DrainSummary';
import { preparePush } from './preparePush';
import { pushDeletes } from './pushDeletes';
import { handleResult, type PullBack, parkUnhandled, type SentItem } from './pushResults';

const logger = createLogger('librarySyncPush');

/** A slow line that is cut off now and then still carries this much. A larger item goes alone. */
const MAX_BATCH_BYTES = 256 * 1024;

/** Times that a batch may leave out the items which the server names, before it is halved instead. */
const MAX_FIELDS_ATTEMPTS = 2;

/** How many stranded changes are queued at once, well below what the queue holds. */
const REFILL_SIZE = 500;

export type QueuedOp = ReturnType<EngineContext['outbox']['takeNextBatch']>[number];

interface Prepared extends SentItem {
  row: QueuedOp;
}

/** Sends what waits, until nothing is due or a request gets no usable answer. */
export async function drainOutbox(ctx: EngineContext): Promise<DrainSummary> {
  const summary = emptyDrainSummary();
  const offered = new Set<string>();

  while (!summary.transportFailed) {
    const rows = ctx.outbox.takeNextBatch(LIBRARY_BATCH_SIZE);
    if (rows.length > 0) await drainOnce(ctx, rows, summary);
    else if (!queueStrandedChanges(ctx, offered)) break;
  }
  return summary;
}

/**
 * A change can lose its place in the queue: a large import holds more than it does, and a crash may fall between the
 * ledger and the queue. The ledger still knows. Answers whether anything was queued; each item is offered once a drain.
 */
function queueStrandedChanges(ctx: EngineContext, offered: Set<string>): boolean {
  const stranded = [...ctx.state.listByState('uploading'), ...ctx.state.listByState('dirty')]
    .filter(isBodyStateRow)
    .filter((row) => !offered.has(itemKey(row)) && !hasQueuedUpsert(ctx, row))
    .slice(0, REFILL_SIZE);

  for (const row of stranded) {
    offered.add(itemKey(row));
    enqueueUpsert(ctx, row);
  }
  return stranded.length > 0;
}

/** Deletes first: an item that was restored meanwhile must not be deleted after it went up again. */
async function drainOnce(
  ctx: EngineContext,
  rows: readonly QueuedOp[],
  summary: DrainSummary,
): Promise<void> {
  const deletes = rows.filter(({ payload }) => payload?.op === 'delete');
  const upserts = rows.filter(({ payload }) => payload?.op === 'upsert');
  ctx.outbox.removeDelivered(rows.filter((row) => !deletes.includes(row) && !upserts.includes(row)));

  if (!(await pushDeletes(ctx, deletes, summary))) {
    summary.transportFailed = true;
    return;
  }

  let batch: Prepared[] = [];
  for (const row of upserts) {
    const prepared = prepare(ctx, row, summary);
    if (!prepared) continue;

    if (bytesOf([...batch, prepared]) > MAX_BATCH_BYTES) {
      if (!(await pushOrBackOff(ctx, batch, summary))) return;
      batch = [];
    }
    batch.push(prepared);
  }
  await pushOrBackOff(ctx, batch, summary);
}

const bytesOf = (batch: readonly Prepared[]) => batch.reduce((sum, { item }) => sum + item.body.length, 0);

async function pushOrBackOff(
  ctx: EngineContext,
  batch: readonly Prepared[],
  summary: DrainSummary,
): Promise<boolean> {
  if (batch.length === 0 || (await pushBatch(ctx, batch, summary))) return true;

  ctx.outbox.bumpAttempts(
    batch.map(({ row }) => row),
    backoffFor,
  );
  summary.transportFailed = true;
  return false;
}

/** What needs no sending leaves the queue at once. */
function prepare(ctx: EngineContext, row: QueuedOp, summary: DrainSummary): Prepared | null {
  const op = row.payload;
  const isRepeat = op !== null && ctx.state.getByLocalId(op.kind, op.localId)?.state === 'uploading';
  const item = op && preparePush(ctx, op, row.dedupKey, summary);
  if (op && item) return { row, op, item, isRepeat };

  ctx.outbox.removeDelivered([row]);
  return null;
}

/** Answers whether every item was answered for. */
async function pushBatch(
  ctx: EngineContext,
  batch: readonly Prepared[],
  summary: DrainSummary,
  fieldsBudget = MAX_FIELDS_ATTEMPTS,
): Promise<boolean> {
  const items = batch.map(({ item }) => item);
  const answer = await ctx.transport.pushLibraryItems({ teamId: ctx.teamId, items });

  if (!answer.ok && answer.error.kind !== 'forbidden') {
    return isolateFailure(ctx, batch, summary, fieldsBudget, answer.error);
  }

  const results = answer.ok ? answer.data.results : items.map(refusedForRole);
  if (results.some(({ status }) => status !== 'forbidden')) noteCloudLibraryWriteAccepted();
  summary.pushed += items.length;

  await applyResults(ctx, batch, results, summary);
  return true;
}

const refusedForRole = ({ pushId, itemId }: LibraryPushItem): LibraryPushResult => ({
  pushId,
  itemId,
  status: 'forbidden',
});

async function applyResults(
  ctx: EngineContext,
  batch: readonly Prepared[],
  results: readonly LibraryPushResult[],
  summary: DrainSummary,
): Promise<void> {
  const unanswered = new Map(batch.map((sent) => [sent.item.pushId, sent]));
  const pullBacks: PullBack[] = [];

  for (const result of results) {
    const sent = unanswered.get(result.pushId);
    if (!sent) continue;

    unanswered.delete(result.pushId);
    const pullBack = await handleOrPark(ctx, sent, result, summary);
    if (pullBack) pullBacks.push(pullBack);
    ctx.outbox.removeDelivered([sent.row]);
  }

  ctx.outbox.bumpAttempts(
    unanswered
      .values()
      .map(({ row }) => row)
      .toArray(),
    backoffFor,
  );
  await applyPullBacks(ctx, pullBacks);
}

async function handleOrPark(
  ctx: EngineContext,
  sent: Prepared,
  result: LibraryPushResult,
  summary: DrainSummary,
): Promise<PullBack | null> {
  try {
    return await handleResult(ctx, sent, result, summary);
  } catch (error) {
    if (!ctx.isCurrent()) throw error;
    summary.invalid += 1;
    parkUnhandled(ctx, sent.op, error);
    return null;
  }
}

/** Settles clashes and refused edits with the version that the cloud has. One that does not arrive waits for a pull. */
async function applyPullBacks(ctx: EngineContext, pullBacks: readonly PullBack[]): Promise<void> {
  const refusedHashes = new Map(pullBacks.map(({ itemId, refusedHash }) => [itemId, refusedHash]));

  const arrived = await pullAndApply(ctx, [...refusedHashes.keys()], {
    onItem: (item) => materializeRemoteItem(ctx, item, { refusedHash: refusedHashes.get(item.itemId) }),
    onMissing: (missing) => applyMissing(ctx, missing),
  });
  if (!arrived) logger.warn('Conflict pull-back failed', { count: pullBacks.length });
}

/**
 * The server judges a batch as a whole. When it finds the batch malformed, the bad items are parked, by their names or by
 * halving, and all others still go up. Any other failure may pass, so the batch waits.
 */
async function isolateFailure(
  ctx: EngineContext,
  batch: readonly Prepared[],
  summary: DrainSummary,
  fieldsBudget: number,
  error: SyncError,
): Promise<boolean> {
  if (error.kind === 'paused') {
    summary.isPaused = true;
    noteCloudLibraryPaused();
  }
  if (error.kind === 'denied') summary.isDenied = true;
  if (error.kind !== 'protocol' || (error.status !== 400 && error.status !== 422)) return false;

  const named = fieldsBudget > 0 ? parseFieldsByIndex(error.fields, batch.length) : null;
  if (named) {
    for (const [index, field] of named) parkInvalid(ctx, batch[index], summary, { field });
    const rest = batch.filter((_, index) => !named.has(index));
    return rest.length === 0 || pushBatch(ctx, rest, summary, fieldsBudget - 1);
  }

  if (batch.length === 1) {
    parkInvalid(ctx, batch[0], summary, { status: error.status });
    return true;
  }
  const middle = Math.floor(batch.length / 2);
  const first = await pushBatch(ctx, batch.slice(0, middle), summary, 0);
  const second = await pushBatch(ctx, batch.slice(middle), summary, 0);
  return first && second;
}

/** The first field named for each item, as in "items.3.title". Null unless every entry makes sense. */
function parseFieldsByIndex(fields: readonly string[] = [], length: number): Map<number, string> | null {
  const named = new Map<number, string>();

  for (const entry of fields) {
    const [, index, field] = /^items\.(\d+)\.(.+)$/.exec(entry) ?? [];
    if (!field || Number(index) >= length) return null;
    if (!named.has(Number(index))) named.set(Number(index), field);
  }
  return named.size > 0 ? named : null;
}

function parkInvalid(
  ctx: EngineContext,
  sent: Prepared | undefined,
  summary: DrainSummary,
  reason: { field?: string; status?: number },
): void {
  if (!sent) return;

  const { kind, localId } = sent.op;
  summary.invalid += 1;
  logger.warn('Library item rejected by the server', { kind, ...reason });
  ctx.state.markState(kind, localId, 'error', { lastError: LIBRARY_ERROR_CODES.BODY_INVALID });
  ctx.outbox.removeDelivered([sent.row]);
}
