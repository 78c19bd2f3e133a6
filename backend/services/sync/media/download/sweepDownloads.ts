import { setImmediate } from 'node:timers/promises';
import type { MediaContext } from '../engine/MediaContext';
import { hasQueuedDelete } from '../engine/mediaLedger';
import { readMediaOnDisk } from '../engine/mediaOnDisk';
import { planUntilChange } from '../transfer/transferOrder';
import { hasRoomFor, readDiskRoom } from './diskRoom';
import type { FailedDownloads } from './FailedDownloads';
import { type Download, planDownloads } from './planDownloads';
import { dropUnfinished, missingBytesOf } from './receiveMedia';
import { markIncoming, markWithoutRoom, receiveOne } from './receiveWanted';

/** How soon a file gives way to one that the service needs more, or to a show. */
const TURN_CHECK_MS = 250;

interface Wishes {
  /** What somebody has clicked, by its id in the cloud. More may be added while the sweep runs. */
  requested: Set<string>;
  failed: FailedDownloads;
  readEverything(): boolean;
}

/** Fetches whatever this computer should have and lacks, and has room for. */
export async function sweepDownloads(ctx: MediaContext, wishes: Wishes): Promise<void> {
  const { requested, failed } = wishes;
  const readPlan = planUntilChange(ctx.needs, () => {
    const plan = planWanted(ctx, wishes);
    markIncoming(
      ctx,
      plan.map(({ item }) => item),
    );
    ctx.showChanged();
    return new Map(plan.map((download) => [download.item.itemId, download]));
  });
  const mayBegin = ({ item, isUrgent }: Download) =>
    (isUrgent ? ctx.isOnline() : ctx.mayTransfer()) && failed.isDue(item.itemId);
  const fits = ({ item, isUrgent }: Download) =>
    hasRoomFor({ bytes: missingBytesOf(ctx, item), isUrgent }, readDiskRoom(ctx.library.root));

  while (ctx.isCurrent()) {
    const next = readPlan().values().find(mayBegin);
    if (!next) break;

    const { item } = next;
    const outcome = fits(next)
      ? await whileInTurn(
          () => isInTurn(item.itemId),
          (signal) => receiveOne(ctx, item, signal),
        )
      : 'disk-full';

    if (outcome === 'out-of-turn') continue;
    if (outcome === 'disk-full') {
      markWithoutRoom(ctx, item);
      // There may be thousands of them.
      await setImmediate();
    }
    if (outcome === 'failed') {
      if (!failed.note(item.itemId)) requested.delete(item.itemId);
    } else {
      failed.forget(item.itemId);
      requested.delete(item.itemId);
      readPlan().delete(item.itemId);
    }
    ctx.showChanged();
  }
  // During a show, only what it needs is planned.
  if (ctx.mayTransfer() && ctx.cloud.isComplete) {
    await dropUnfinished(ctx, () => planWanted(ctx, wishes).map(({ item }) => item));
  }

  /** Whether the file that is on its way is still wanted, and nothing more urgent waits behind it. */
  function isInTurn(itemId: string): boolean {
    if (!ctx.isCurrent()) return false;
    const first = readPlan()
      .values()
      .find((each) => each.item.itemId === itemId || (each.isUrgent && mayBegin(each) && fits(each)));
    return first?.item.itemId === itemId && (first.isUrgent || !ctx.isShowUnderWay());
  }
}

function planWanted(ctx: MediaContext, { requested, readEverything }: Wishes): Download[] {
  const disk = readMediaOnDisk(ctx);
  if (ctx.cloud.list().every(({ localId }) => disk.isHere(localId))) return [];

  const wishes = {
    requested,
    serviceIds: ctx.needs.readServiceIds(),
    libraryIds: ctx.mayTransfer() ? ctx.needs.readLibraryIds() : [],
    everything: readEverything(),
  };
  return planDownloads(wishes, ctx.cloud, disk).filter(({ item }) => !hasQueuedDelete(ctx, item.localId));
}

/** What has arrived of a file that gives way is kept. */
async function whileInTurn<Outcome>(
  isInTurn: () => boolean,
  transfer: (signal: AbortSignal) => Promise<Outcome>,
): Promise<Outcome | 'out-of-turn'> {
  const control = new AbortController();
  const timer = setInterval(() => {
    try {
      if (!isInTurn()) control.abort();
    } catch {
      // The sweep then meets the same error, where it is told.
      control.abort();
    }
  }, TURN_CHECK_MS);
  try {
    const outcome = await transfer(control.signal);
    return outcome === 'failed' && control.signal.aborted ? 'out-of-turn' : outcome;
  } finally {
    clearInterval(timer);
  }
}
