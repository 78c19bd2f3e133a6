import type { CloudMedia } from '../cloudList/CloudMedia';
import type { MediaContext } from '../engine/MediaContext';
import { hasQueuedDelete } from '../engine/mediaLedger';
import { readMediaOnDisk } from '../engine/mediaOnDisk';
import { planDownloads } from './planDownloads';
import { markIncoming, receiveOne } from './receiveWanted';

interface Wishes {
  /** What somebody has clicked, by its id in the cloud. More may be added while the sweep runs. */
  requested: Set<string>;
  /** Of the working service. A show waits for these, and for what was asked for, but for nothing else. */
  readServiceIds(): readonly string[];
  /** Of songs and designs. */
  readLibraryIds(): readonly string[];
  everything: boolean;
}

/** Fetches whatever this computer should have and lacks. Answers whether some of it failed. */
export async function sweepDownloads(ctx: MediaContext, wishes: Wishes): Promise<boolean> {
  const { requested, everything } = wishes;
  if (isAllHere(ctx)) {
    markIncoming(ctx, []);
    return false;
  }

  const serviceIds = wishes.readServiceIds();
  const needed = new Set(serviceIds);
  const isUrgent = ({ itemId, localId }: CloudMedia) =>
    requested.has(itemId) || needed.has(localId) || needed.has(itemId);
  const pinned = ctx.mayTransfer() ? [...serviceIds, ...wishes.readLibraryIds()] : serviceIds;

  const tried = new Set<string>();
  let hasFailed = false;
  for (;;) {
    const plan = planDownloads({ requested, pinned, everything }, ctx.cloud, readMediaOnDisk(ctx));
    const wanted = plan.filter(({ localId }) => !hasQueuedDelete(ctx, localId));
    markIncoming(ctx, wanted);
    ctx.showChanged();

    const next = wanted.find(({ itemId }) => !tried.has(itemId));
    if (!next || !(isUrgent(next) ? ctx.isOnline() : ctx.mayTransfer())) return hasFailed;

    tried.add(next.itemId);
    const outcome = await receiveOne(ctx, next);
    if (outcome === 'arrived') requested.delete(next.itemId);
    else hasFailed = true;
    if (outcome === 'stop') {
      requested.clear();
      return true;
    }
  }
}

function isAllHere(ctx: MediaContext): boolean {
  const disk = readMediaOnDisk(ctx);
  return ctx.cloud.list().every(({ localId }) => disk.isHere(localId));
}
