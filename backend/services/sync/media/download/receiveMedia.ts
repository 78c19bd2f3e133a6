import { statSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { writeManifest } from '@backend/services/media/item/mediaPackage';
import { moveIntoLibrary } from '@backend/services/media/item/moveIntoLibrary';
import { isDiskFullCode } from '@backend/utils/files/findDiskProblem';
import { removeFolderQuietly } from '@backend/utils/files/removeQuietly';
import { CURRENT_PROXY_FILENAME, CURRENT_THUMB_FILENAME } from '@shared/media/libraryLayout';
import { type MediaItemManifest, placeholderVideoInfo } from '@shared/media/manifest';
import type { MediaRendition } from '../../transport/mediaEndpoints';
import type { CloudMedia } from '../cloudList/CloudMedia';
import type { MediaContext } from '../engine/MediaContext';
import { DOWNLOAD_STAGING_DIRNAME, partPathOf } from '../transfer/downloadFolders';
import { downloadMediaBlob, type MediaDownloadResult } from '../transfer/downloadMediaBlob';

export type Reception = 'arrived' | 'gone' | 'disk-full' | 'failed';

/**
 * Fetches a file with its picture and its playing copy, and makes them an item of the library, whole or not at all. What
 * has arrived of them stays until then, so that another try fetches only the rest.
 */
export async function receiveMedia(
  ctx: MediaContext,
  item: CloudMedia,
  signal: AbortSignal,
): Promise<Reception> {
  const { library, transport, teamId } = ctx;
  const mediaId = item.itemId;
  const { stagingDir, folder, master } = placesOf(ctx, item);

  if (sizeOf(master) === 0) {
    const address = await transport.getMediaDownloadUrl({ teamId, mediaId });
    if (!address.ok) return address.error.status === 404 ? 'gone' : 'failed';
    const received = await fetchTo(master, address.data.url, item.sha256);
    if (!received.ok) return reasonOf(received);
  }

  // Photos get their picture here, and so would a video, only later.
  if (item.isVideo) {
    await fetchRendition('proxy', CURRENT_PROXY_FILENAME, item.proxySha256);
    await fetchRendition('thumb', CURRENT_THUMB_FILENAME, item.thumbSha256);
  }
  if (signal.aborted || !ctx.isCurrent()) return 'failed';

  const proxyBytes = sizeOf(join(folder, CURRENT_PROXY_FILENAME));
  await writeManifest(folder, manifestOf(item, masterNameOf(item), sizeOf(master), proxyBytes || null));
  const moved = await moveIntoLibrary(library, folder, item.localId);
  if (moved.status === 'imported') ctx.showArrived(moved.item);
  else await removeFolderQuietly(folder);
  return 'arrived';

  function fetchTo(destPath: string, url: string, expectedSha256: string) {
    return downloadMediaBlob({ url, expectedSha256, destPath, stagingDir, signal });
  }

  async function fetchRendition(rendition: MediaRendition, fileName: string, sha256: string | null) {
    const destPath = join(folder, fileName);
    if (!sha256 || signal.aborted || sizeOf(destPath) > 0) return;
    const address = await transport.getMediaRenditionUrl({ teamId, mediaId, rendition });
    if (address.ok) await fetchTo(destPath, address.data.url, sha256);
  }
}

/** What an earlier try has left to fetch of the file itself. */
export function missingBytesOf(ctx: Pick<MediaContext, 'library'>, item: CloudMedia): number {
  const { stagingDir, master } = placesOf(ctx, item);
  const fetched = sizeOf(master) || sizeOf(partPathOf(stagingDir, item.sha256));
  return Math.max(0, item.byteSize - fetched);
}

/** Gives back the room of files that were on their way and are no longer wanted. */
export async function dropUnfinished(
  { library, cloud }: Pick<MediaContext, 'library' | 'cloud'>,
  readWanted: () => readonly CloudMedia[],
): Promise<void> {
  const stagingDir = join(library.root, DOWNLOAD_STAGING_DIRNAME);
  const staged = await readdir(stagingDir).catch(() => []);
  if (staged.length === 0) return;

  const digestsOf = (items: readonly CloudMedia[]) => new Set(items.map(({ sha256 }) => sha256));
  // The preset store's downloads lie here too.
  const unwanted = digestsOf(cloud.list()).difference(digestsOf(readWanted()));
  for (const name of staged)
    if (unwanted.has(parse(name).name)) await removeFolderQuietly(join(stagingDir, name));
}

/** The digest names the folder: whatever it holds belongs to just these bytes. */
function placesOf({ library }: Pick<MediaContext, 'library'>, item: CloudMedia) {
  const stagingDir = join(library.root, DOWNLOAD_STAGING_DIRNAME);
  const folder = join(stagingDir, item.sha256);
  return { stagingDir, folder, master: join(folder, masterNameOf(item)) };
}

function masterNameOf({ ext }: CloudMedia): string {
  return `original.${ext}`;
}

function sizeOf(path: string): number {
  return statSync(path, { throwIfNoEntry: false })?.size ?? 0;
}

function reasonOf(failure: MediaDownloadResult & { ok: false }): Reception {
  return failure.reason === 'write_failed' && isDiskFullCode(failure.code) ? 'disk-full' : 'failed';
}

function manifestOf(
  item: CloudMedia,
  file: string,
  bytes: number,
  proxyBytes: number | null,
): MediaItemManifest {
  const { title, sha256, proxySha256, display, isVideo, derivedFrom } = item;

  return {
    schemaVersion: 1,
    name: title,
    parts: {
      master: { file, bytes, sha256 },
      ...(proxyBytes !== null && {
        proxy720: { file: CURRENT_PROXY_FILENAME, bytes: proxyBytes, sha256: proxySha256 },
      }),
    },
    display,
    // This computer measures it for itself. A finished edit must not count as one that is still being made.
    video: isVideo ? placeholderVideoInfo(derivedFrom ? 'done' : 'pending') : undefined,
    derivedFrom: derivedFrom ? { ...derivedFrom, adjust: {} } : undefined,
  };
}
