import { statSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { hashFileSha256 } from '@backend/services/media/item/hashFileSha256';
import type { MediaIndexRow } from '@backend/services/media/mediaIndex/indexRecords';
import { MEDIA_MAX_PROXY_BYTES } from '@cloud/sync/limits';
import { isUploadableMedia } from '@shared/media/mediaOrigin';
import { DAY_MS } from '@shared/utils/durations';
import {
  isIncomingRow,
  type LibrarySyncRowState,
  type LibrarySyncStanding,
  type LibrarySyncStateRow,
} from '../../ledger/librarySyncRow';
import type { MediaRendition } from '../../transport/mediaEndpoints';
import type { SyncError } from '../../transport/syncError';
import type { CloudMedia } from '../cloudList/CloudMedia';
import type { MediaContext } from '../engine/MediaContext';

const RENDITIONS: readonly MediaRendition[] = ['thumb', 'proxy'];

/** Where a file stands that is in the cloud itself. A transparent video never gets a playing copy. */
export function settledState(
  ctx: Pick<MediaContext, 'library'>,
  local: Pick<MediaIndexRow, 'type' | 'proxyRelPath'> | null,
  item: Pick<CloudMedia, 'thumbSha256' | 'proxySha256'> | undefined,
): LibrarySyncRowState {
  if (local?.type !== 'video') return 'synced';
  if (!item?.thumbSha256) return 'awaiting_thumb';
  return !item.proxySha256 && fitsCloud(ctx, local.proxyRelPath) ? 'awaiting_proxy' : 'synced';
}

/** The playing copy of a long video is more than the cloud takes. Asked for by its size, or all of it would be in memory. */
function fitsCloud(
  { library }: Pick<MediaContext, 'library'>,
  relPath: string | null | undefined,
): relPath is string {
  const file = relPath
    ? statSync(join(dirname(library.root), relPath), { throwIfNoEntry: false })
    : undefined;
  return file !== undefined && file.size <= MEDIA_MAX_PROXY_BYTES;
}

const renditionKey = (localId: string, rendition: MediaRendition) => `${localId}/${rendition}`;

/** Sends the pictures and the playing copies that the cloud lacks, until a file itself is to go up. */
export async function sendRenditions(ctx: MediaContext): Promise<void> {
  const { revision } = ctx.needs;
  const isFileWaiting = () => ctx.needs.revision !== revision && ctx.outbox.takeNextBatch(1).length > 0;

  for (const { localId } of ctx.state.listStandings().filter((row) => mayLackRenditions(ctx, row))) {
    for (const rendition of RENDITIONS) {
      if (!ctx.mayTransfer() || isFileWaiting()) return;
      const row = ctx.state.getByLocalId('media', localId);
      if (row) await sendIfOwed(ctx, row, rendition);
    }
  }
}

/** By what is in memory: this is asked of the whole library after every change. */
function mayLackRenditions({ cloud }: Pick<MediaContext, 'cloud'>, row: LibrarySyncStanding): boolean {
  const { kind, localId, itemId } = row;
  if (kind !== 'media' || !itemId || isIncomingRow(row)) return false;
  const item = cloud.find(localId);
  return !item?.thumbSha256 || (item.isVideo && !item.proxySha256);
}

async function sendIfOwed(ctx: MediaContext, row: LibrarySyncStateRow, rendition: MediaRendition) {
  const { localId, itemId, nextRetryAt } = row;
  const key = renditionKey(localId, rendition);
  const local = ctx.library.index.get(localId);
  const item = ctx.cloud.find(localId);
  const relPath = rendition === 'thumb' ? local?.thumbRelPath : local?.proxyRelPath;
  const isInCloud = rendition === 'thumb' ? item?.thumbSha256 : item?.proxySha256;

  if (!itemId || !local || isInCloud || !isUploadableMedia(local)) return;
  // A longer wait than a day was set while the clock ran ahead.
  const waitMs = (nextRetryAt ?? 0) - Date.now();
  if (ctx.settledRenditions.has(key) || (waitMs > 0 && waitMs <= DAY_MS) || !fitsCloud(ctx, relPath)) return;

  const path = join(dirname(ctx.library.root), relPath);
  const bytes = await readFile(path).catch(() => null);
  if (!bytes) return void ctx.settledRenditions.add(key);

  const failure = await send(ctx, { mediaId: itemId, rendition, path }, bytes);
  if (failure?.status === 413 || failure?.status === 422) {
    const lastError = failure.code ?? failure.kind;
    ctx.state.markState('media', localId, row.state, { lastError, nextRetryAt: Date.now() + DAY_MS });
    return;
  }
  if (failure && failure.kind !== 'forbidden' && failure.status !== 404) return;

  ctx.settledRenditions.add(key);
  if (failure) return;
  const sent = (each: MediaRendition) =>
    ctx.settledRenditions.has(renditionKey(localId, each)) ? 'sent' : null;
  const inCloud = {
    thumbSha256: item?.thumbSha256 ?? sent('thumb'),
    proxySha256: item?.proxySha256 ?? sent('proxy'),
  };
  ctx.state.markState('media', localId, settledState(ctx, local, inCloud), {
    lastError: null,
    nextRetryAt: null,
  });
}

/** Answers why it failed. */
async function send(
  { transport, teamId }: MediaContext,
  { mediaId, rendition, path }: { mediaId: string; rendition: MediaRendition; path: string },
  body: Buffer<ArrayBuffer>,
): Promise<SyncError | undefined> {
  const opened = await transport.initMediaRendition({ teamId, mediaId, rendition, size: body.length });
  if (!opened.ok) return opened.error;
  const { uploaded, url } = opened.data;
  if (uploaded || !url) return;

  const sent = await transport.putMediaPart({ url, body, contentType: 'application/octet-stream' });
  if (!sent.ok) return sent.error;

  const finished = await transport.finalizeMediaRendition({
    teamId,
    mediaId,
    rendition,
    // In one go, tens of megabytes would hold up the main process.
    sha256: await hashFileSha256(path),
  });
  return finished.ok ? undefined : finished.error;
}
