import { createWriteStream } from 'node:fs';
import { mkdir, mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { removeFolderQuietly } from '@backend/utils/files/removeQuietly';
import type { IngestPackageResult } from '@shared/bridge/mediaPackages';
import { withoutDerivedFrom } from '@shared/media/derivedMedia';
import { extOf } from '@shared/media/extensions';
import { CURRENT_PROXY_FILENAME, CURRENT_THUMB_FILENAME } from '@shared/media/libraryLayout';
import {
  type ManifestPartKind,
  type MediaItemManifest,
  type MediaOrigin,
  pendingVideoBlock,
} from '@shared/media/manifest';
import { writeManifest } from '../item/mediaPackage';
import { moveIntoLibrary } from '../item/moveIntoLibrary';
import { withMediaIndex } from '../mediaIndex/MediaIndex';
import type { MediaLibrary } from '../mediaLibrary';
import { isReadyToTravel, PackageFileError, partsOf, throwAsPackageIoError } from './packageFormat';
import { readPackage } from './readPackage';

/** Hidden from the listing, and on the library's own drive, so that an item moves in by one rename. */
const SANDBOX_DIRNAME = '.package-import';

interface IngestOptions {
  /** A package's own word for where it comes from is never taken. */
  origin?: MediaOrigin;
  /** For the preset store's packages, whose videos need not be measured again. */
  trustNormalizeState?: boolean;
}

function libraryFileName(kind: ManifestPartKind, ext: string): string {
  return { master: `original.${ext}`, proxy720: CURRENT_PROXY_FILENAME, poster: CURRENT_THUMB_FILENAME }[
    kind
  ];
}

function libraryManifestOf(
  packaged: MediaItemManifest,
  { origin = 'user', trustNormalizeState }: IngestOptions,
): MediaItemManifest {
  const parts = { ...packaged.parts };
  for (const { kind, ...part } of partsOf(packaged))
    parts[kind] = { ...part, file: libraryFileName(kind, extOf(part.file)) };

  const { video } = packaged;
  const isSettled = trustNormalizeState && isReadyToTravel(packaged);

  return {
    ...withoutDerivedFrom(packaged),
    parts,
    origin,
    video: video && (isSettled ? video : pendingVideoBlock(video)),
  };
}

async function unpackAndIngest(library: MediaLibrary, path: string, sandbox: string, options: IngestOptions) {
  const packaged = await readPackage(path, (kind, ext) =>
    createWriteStream(join(sandbox, libraryFileName(kind, ext)), { flush: true }),
  );
  await writeManifest(sandbox, libraryManifestOf(packaged, options));

  const { sha256 } = packaged.parts.master;
  if (!sha256) throw new PackageFileError('part-mismatch', 'package has no master part');

  // A master that was converted here keeps the id of the file that it was made from. Any other gets the id that a plain
  // import of it would.
  const known = withMediaIndex(library.index, 'read', (index) => index.findByMaster(sha256));
  return moveIntoLibrary(library, sandbox, known ?? sha256.slice(0, 16));
}

/** Makes a package a library item, whole or not at all. Fails with a `PackageFileError`. */
export async function importPackageFile(
  library: MediaLibrary,
  path: string,
  options: IngestOptions = {},
): Promise<IngestPackageResult> {
  const sandboxes = join(library.root, SANDBOX_DIRNAME);

  await mkdir(sandboxes, { recursive: true }).catch(throwAsPackageIoError);
  const sandbox = await mkdtemp(join(sandboxes, 'pkg-')).catch(throwAsPackageIoError);

  try {
    return await unpackAndIngest(library, path, sandbox, options).catch(throwAsPackageIoError);
  } finally {
    await removeFolderQuietly(sandbox);
  }
}

/** For the start of a run, when any sandbox is what a crash left. */
export async function clearPackageSandboxes({ root }: MediaLibrary): Promise<void> {
  await removeFolderQuietly(join(root, SANDBOX_DIRNAME));
}
