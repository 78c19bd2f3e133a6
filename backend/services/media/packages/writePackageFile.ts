/*
 * Exports an item by measuring its files anew, writing them to a hidden temporary archive beside
 * the destination, reading that archive back with the importer's own checks, and renaming it into
 * place. The manifest in the package is derived from the item's, with sizes and digests taken from
 * the disk. Until the rename the destination is untouched, so a failure at any step leaves an
 * older package as it was.
 */
import { createWriteStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { Writable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { removeQuietly } from '@backend/utils/files/removeQuietly';
import { removeWithRetry, renameWithRetry } from '@backend/utils/files/renameWithRetry';
import { CURRENT_THUMB_FILENAME } from '@shared/media/libraryLayout';
import type { ManifestPart, MediaItemManifest } from '@shared/media/manifest';
import { readVideoAlpha, withVideoAlpha } from '@shared/media/videoAlphaFlag';
import { hashFileSha256 } from '../item/hashFileSha256';
import { isValidThumbFile } from '../thumbnails/thumbFiles';
import {
  isReadyToTravel,
  MANIFEST_ENTRY,
  MAX_PART_BYTES,
  MIMETYPE_ENTRY,
  PackageFileError,
  packageKindOf,
  partEntryName,
  partsOf,
  throwAsPackageIoError,
} from './packageFormat';
import { readPackage } from './readPackage';

/**
 * `readPackage` refuses compressed entries, so every entry added below needs this.
 */
const STORED = { compress: false };

async function measurePart(itemDir: string, file: string): Promise<ManifestPart> {
  const path = join(itemDir, file);
  const stats = await stat(path).catch(() => null);

  // A path that cannot be read and a path that is a directory both count as a missing part.
  if (!stats?.isFile()) throw new PackageFileError('missing-part');
  if (stats.size > MAX_PART_BYTES) throw new PackageFileError('part-too-large');

  // The size and digest describe the file as it lies there now; whatever the item's manifest
  // recorded is replaced.
  return { file, bytes: stats.size, sha256: await hashFileSha256(path) };
}

async function packageManifestOf(itemDir: string, item: MediaItemManifest): Promise<MediaItemManifest> {
  const { parts, video, origin } = item;
  // The poster comes from the thumbnail on disk, not from the item's manifest. Without a valid one
  // it is `undefined`, which `JSON.stringify` leaves out, so the package simply has no poster.
  const hasThumb = isValidThumbFile(join(itemDir, CURRENT_THUMB_FILENAME));

  return {
    ...item,
    parts: {
      master: await measurePart(itemDir, parts.master.file),
      proxy720: parts.proxy720 && (await measurePart(itemDir, parts.proxy720.file)),
      poster: hasThumb ? await measurePart(itemDir, CURRENT_THUMB_FILENAME) : undefined,
    },
    video: video && withVideoAlpha(video, readVideoAlpha(video)),
    // A reader that does not know this origin would refuse the whole package.
    origin: origin === 'sample' ? undefined : origin,
  };
}

async function writeArchive(
  itemDir: string,
  manifest: MediaItemManifest,
  path: string,
  appVersion: string,
): Promise<void> {
  const { ZipFile } = await import('yazl');
  const zip = new ZipFile();
  // `wx` fails if the file exists, so the caller must clear the path first. `flush` forces the
  // data to disk before the file closes, so the later rename does not give the final name to bytes
  // that are still only in memory.
  const output = createWriteStream(path, { flags: 'wx', flush: true });
  // A source file that cannot be read is reported on the `ZipFile`, not on its output stream.
  // Destroying `output` passes the error on to `pipeline`, which would otherwise wait forever.
  zip.on('error', (error) => output.destroy(error));

  zip.addBuffer(Buffer.from(packageKindOf(manifest).mimetype), MIMETYPE_ENTRY, STORED);
  zip.addBuffer(Buffer.from(JSON.stringify(manifest)), MANIFEST_ENTRY, STORED);

  // Parts with the same bytes share one entry.
  const files = new Map(partsOf(manifest).map((part) => [partEntryName(part), part.file]));
  for (const [entryName, file] of files) zip.addFile(join(itemDir, file), entryName, STORED);

  zip.end({ forceZip64Format: false, comment: `Orvane ${appVersion}` });
  await pipeline(zip.outputStream, output);
}

/** Writes an item as a package, which takes the destination's name only once it has been read back whole. */
export async function writePackageFile(
  itemDir: string,
  item: MediaItemManifest,
  destPath: string,
  appVersion: string,
): Promise<void> {
  // Checked before anything is touched, so an unfinished item causes neither cleanup nor hashing.
  if (!isReadyToTravel(item)) throw new PackageFileError('not-settled');

  // In the destination's own folder, so that the last step is a rename within one disk: `Loop.ovv`
  // is first written as `.Loop.ovv.tmp`.
  const temporaryPath = join(dirname(destPath), `.${basename(destPath)}.tmp`);

  try {
    // An export that was killed may have left this file, and `wx` would then refuse to write.
    await removeWithRetry(temporaryPath);
    await writeArchive(itemDir, await packageManifestOf(itemDir, item), temporaryPath, appVersion);
    // The sink throws the bytes away, since only the checks matter here. It must still call
    // `done`, or the pipeline would stall after filling its buffer.
    await readPackage(temporaryPath, () => new Writable({ write: (_chunk, _encoding, done) => done() }));
    await renameWithRetry(temporaryPath, destPath);
  } catch (error) {
    await removeQuietly(temporaryPath);
    throwAsPackageIoError(error);
  }
}
