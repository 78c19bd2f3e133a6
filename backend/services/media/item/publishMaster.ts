import { mkdir, rmdir, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { copyFileFlushed } from '@backend/utils/files/copyFileFlushed';
import { removeWithRetry, renameWithRetry } from '@backend/utils/files/renameWithRetry';
import { MEDIA_MANIFEST_FILENAME } from '@shared/media/libraryLayout';
import type { ManifestPart, MediaItemManifest } from '@shared/media/manifest';
import { linkOrCopy } from './linkOrCopy';
import { readManifestIfPresent, writeManifest } from './mediaPackage';

/** A file to copy, a library file to share, or the bytes themselves. */
export type MasterSource = { ext: string } & ({ path: string } | { linkTo: string } | { bytes: Uint8Array });

/** Writes the copy through to the disk and gives its size. */
async function writeCopy(source: MasterSource, path: string): Promise<number> {
  if ('linkTo' in source) await linkOrCopy(source.linkTo, path);
  else if ('path' in source) await copyFileFlushed(source.path, path);
  else await writeFile(path, source.bytes, { flush: true });

  return (await stat(path)).size;
}

/**
 * Makes a folder an item. The manifest lands before the master, so a crash leaves either nothing visible
 * or the whole item. A failure leaves the folder as it was found, or no folder.
 */
export async function publishMaster(
  itemDir: string,
  source: MasterSource,
  manifestFor: (master: ManifestPart, previous: MediaItemManifest | null) => MediaItemManifest,
): Promise<void> {
  const file = `original.${source.ext}`;
  const temporaryPath = join(itemDir, `.${file}.tmp`);
  const previous = await readManifestIfPresent(itemDir);
  let manifestWritten = false;

  try {
    await mkdir(itemDir, { recursive: true });
    const bytes = await writeCopy(source, temporaryPath);

    await writeManifest(itemDir, manifestFor({ file, bytes, sha256: null }, previous));
    manifestWritten = true;
    await renameWithRetry(temporaryPath, join(itemDir, file));
  } catch (error) {
    const restoreManifest = () =>
      previous ? writeManifest(itemDir, previous) : removeWithRetry(join(itemDir, MEDIA_MANIFEST_FILENAME));

    await Promise.allSettled([removeWithRetry(temporaryPath), manifestWritten && restoreManifest()]);
    await rmdir(itemDir).catch(() => {});
    throw error;
  }
}
