import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { writeManifest } from '@backend/services/media/item/mediaPackage';
import { moveIntoLibrary } from '@backend/services/media/item/moveIntoLibrary';
import { removeFolderQuietly } from '@backend/utils/files/removeQuietly';
import { CURRENT_PROXY_FILENAME, CURRENT_THUMB_FILENAME } from '@shared/media/libraryLayout';
import { type MediaItemManifest, placeholderVideoInfo } from '@shared/media/manifest';
import type { MediaRendition } from '../../transport/mediaEndpoints';
import type { CloudMedia } from '../cloudList/CloudMedia';
import type { MediaContext } from '../engine/MediaContext';
import { DOWNLOAD_STAGING_DIRNAME } from '../transfer/downloadFolders';
import { downloadMediaBlob, type MediaDownloadResult } from '../transfer/downloadMediaBlob';

export type Reception = 'arrived' | 'gone' | 'disk-full' | 'failed';

/** Fetches a file with its picture and its playing copy, and makes them an item of the library, whole or not at all. */
export async function receiveMedia(ctx: MediaContext, item: CloudMedia): Promise<Reception> {
  const { library, transport, teamId } = ctx;
  const stagingDir = join(library.root, DOWNLOAD_STAGING_DIRNAME);
  const folder = join(stagingDir, item.localId);
  const fetchTo = (fileName: string, url: string, expectedSha256: string) =>
    downloadMediaBlob({ url, expectedSha256, destPath: join(folder, fileName), stagingDir });

  try {
    const address = await transport.getMediaDownloadUrl({ teamId, mediaId: item.itemId });
    if (!address.ok) return address.error.status === 404 ? 'gone' : 'failed';

    const master = `original.${item.ext}`;
    const received = await fetchTo(master, address.data.url, item.sha256);
    if (!received.ok) return reasonOf(received);

    // Photos get their picture here, and so would a video, only later.
    const hasProxy =
      item.isVideo && (await fetchRendition('proxy', CURRENT_PROXY_FILENAME, item.proxySha256));
    if (item.isVideo) await fetchRendition('thumb', CURRENT_THUMB_FILENAME, item.thumbSha256);

    const proxyBytes = hasProxy ? (await stat(join(folder, CURRENT_PROXY_FILENAME))).size : null;
    await writeManifest(folder, manifestOf(item, master, received.bytes, proxyBytes));
    if (!ctx.isCurrent()) return 'failed';

    const moved = await moveIntoLibrary(library, folder, item.localId);
    if (moved.status === 'imported') ctx.showArrived(moved.item);
    return 'arrived';
  } finally {
    await removeFolderQuietly(folder);
  }

  async function fetchRendition(rendition: MediaRendition, fileName: string, sha256: string | null) {
    if (!sha256) return false;
    const address = await transport.getMediaRenditionUrl({ teamId, mediaId: item.itemId, rendition });
    return address.ok && (await fetchTo(fileName, address.data.url, sha256)).ok;
  }
}

function reasonOf(failure: MediaDownloadResult & { ok: false }): Reception {
  return failure.reason === 'write_failed' && failure.code === 'ENOSPC' ? 'disk-full' : 'failed';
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
