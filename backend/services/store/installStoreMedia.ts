import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { findMediaItemInfo } from '@backend/services/media/item/mediaItemInfo';
import { withMediaIndex } from '@backend/services/media/mediaIndex/MediaIndex';
import type { MediaLibrary } from '@backend/services/media/mediaLibrary';
import { importPackageFile } from '@backend/services/media/packages/importPackageFile';
import {
  DOWNLOAD_STAGING_DIRNAME,
  STORE_PACKAGE_DIR_PREFIX,
  STORE_PACKAGE_DIRNAME,
} from '@backend/services/sync/media/transfer/downloadFolders';
import { downloadMediaBlob } from '@backend/services/sync/media/transfer/downloadMediaBlob';
import { pathExists } from '@backend/utils/files/pathExists';
import { removeFolderQuietly } from '@backend/utils/files/removeQuietly';
import type { PresetMediaAsset, StoreDownloadRecord } from '@cloud/store';
import { CURRENT_THUMB_FILENAME, libraryRelPath } from '@shared/media/libraryLayout';
import type { LibraryItemPaths } from '@shared/store/presetMediaRefs';
import { errorCode } from '@shared/utils/errorName';
import { warnOfStore } from './storeLog';

type MediaFailure = 'download' | 'integrity' | 'import' | 'write';

const FAILURES = {
  network: 'download',
  http_error: 'download',
  write_failed: 'write',
  hash_mismatch: 'integrity',
} as const;

type MediaInstallResult =
  { ok: true; installed: Map<string, LibraryItemPaths> } | { ok: false; failure: MediaFailure };

/** A package that has arrived whole and waits for its import. */
interface StagedPackage {
  mediaId: string;
  path: string;
}

class FailedInstall extends Error {
  constructor(readonly failure: MediaFailure) {
    super(failure);
  }
}

/** Null when the library holds nothing under this id that could be played. */
async function libraryPathsOf({ root }: MediaLibrary, mediaId: string): Promise<LibraryItemPaths | null> {
  const info = await findMediaItemInfo(join(root, mediaId), mediaId).catch(() => null);
  if (!info) return null;

  const hasThumb = await pathExists(info.thumbPath);
  return {
    relPath: libraryRelPath(mediaId, info.originalFile),
    thumbRelPath: hasThumb ? libraryRelPath(mediaId, CURRENT_THUMB_FILENAME) : null,
  };
}

export async function isLibraryItemPresent(library: MediaLibrary, mediaId: string): Promise<boolean> {
  return (await libraryPathsOf(library, mediaId)) !== null;
}

/** Two installs can need one item at once, so each package gets a folder that nobody else writes to. */
function newPackageFolder({ root }: MediaLibrary, mediaId: string): string {
  const name = `${STORE_PACKAGE_DIR_PREFIX}${mediaId}-${randomUUID().slice(0, 8)}`;
  return join(root, STORE_PACKAGE_DIRNAME, name);
}

async function download(
  library: MediaLibrary,
  folder: string,
  mediaId: string,
  { kind, packageUrl, packageSha256 }: PresetMediaAsset,
): Promise<StagedPackage> {
  const path = join(folder, kind === 'video' ? 'package.ovv' : 'package.ovi');
  const result = await downloadMediaBlob({
    url: packageUrl,
    expectedSha256: packageSha256,
    destPath: path,
    stagingDir: join(library.root, DOWNLOAD_STAGING_DIRNAME),
  });
  if (result.ok) return { mediaId, path };

  warnOfStore('Store media package download failed', mediaId, { mediaId, reason: result.reason });
  throw new FailedInstall(FAILURES[result.reason]);
}

async function importPackage(
  library: MediaLibrary,
  { mediaId, path }: StagedPackage,
): Promise<LibraryItemPaths> {
  const refuse = (code: string) => {
    warnOfStore('Store media package refused', mediaId, { mediaId, code });
    return new FailedInstall('import');
  };

  // The store has checked the package with the same reader, so its videos need not be measured again.
  const result = await importPackageFile(library, path, { origin: 'store', trustNormalizeState: true }).catch(
    (error: unknown) => {
      throw refuse(errorCode(error));
    },
  );

  // The id is the content's, so this package holds something else than the design shows.
  if (result.mediaId !== mediaId) {
    if (result.status === 'imported') {
      await removeFolderQuietly(join(library.root, result.mediaId));
      withMediaIndex(library.index, 'remove', (index) => index.remove(result.mediaId));
    }
    throw refuse('id-mismatch');
  }

  const paths = await libraryPathsOf(library, mediaId);
  if (!paths) throw refuse('lost');
  return paths;
}

/**
 * Makes every item that a design needs one of the library, or none of them: all packages are downloaded and verified
 * before any is imported. One at a time, since a church's line should not carry several videos at once.
 */
export async function installStoreMedia(
  assets: StoreDownloadRecord['assets'],
  library: MediaLibrary,
  linkFor: (mediaId: string) => Promise<PresetMediaAsset | null>,
): Promise<MediaInstallResult> {
  const installed = new Map<string, LibraryItemPaths>();
  const staged: StagedPackage[] = [];
  const folders: string[] = [];

  try {
    for (const mediaId of assets.keys()) {
      const present = await libraryPathsOf(library, mediaId);
      if (present) {
        installed.set(mediaId, present);
        continue;
      }

      const asset = await linkFor(mediaId);
      if (!asset) return { ok: false, failure: 'download' };

      const folder = newPackageFolder(library, mediaId);
      folders.push(folder);
      staged.push(await download(library, folder, mediaId, asset));
    }

    for (const item of staged) installed.set(item.mediaId, await importPackage(library, item));
    return { ok: true, installed };
  } catch (error) {
    if (error instanceof FailedInstall) return { ok: false, failure: error.failure };
    throw error;
  } finally {
    await Promise.all(folders.map(removeFolderQuietly));
  }
}
