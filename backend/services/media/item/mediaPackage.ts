/*
 * Keeps the JSON manifest in each media item's folder readable, valid and consistent under
 * overlapping changes. A patch runs as one turn in its folder's queue: it reads the manifest from
 * disk, merges the changes and stores the result, so no patch works from a stale copy. The same
 * schema guard stands on the way in and on the way out. Failures carry a `code` that separates an
 * absent manifest, an invalid one and a failed read or write.
 */
import { readFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { MediaDisplaySettings } from '@shared/media/displaySettings';
import { MEDIA_MANIFEST_FILENAME } from '@shared/media/libraryLayout';
import {
  freshNormalizeBlock,
  isMediaItemManifest,
  type ManifestPart,
  type ManifestPartKind,
  type MediaItemManifest,
  type MediaOrigin,
  type NormalizeBlock,
  type VideoInfo,
} from '@shared/media/manifest';
import { errorCode, errorMessage } from '@shared/utils/errorName';
import { createKeyedQueue } from '@shared/utils/keyedQueue';
import { replaceItemFile } from './replaceItemFile';

/**
 * The class stays private to the module, so callers elsewhere tell the cases apart by `code`, as
 * they do with Node's own file errors.
 */
class PackageError extends Error {
  override readonly name = 'PackageError';

  constructor(
    readonly code: 'missing-manifest' | 'invalid-manifest' | 'io',
    message: string,
  ) {
    super(message);
  }
}

const writeQueue = createKeyedQueue();

/** Writes to one folder take turns, so that two overlapping patches both survive. */
function inTurn<Value>(itemDir: string, write: () => Promise<Value>): Promise<Value> {
  // Resolving the path gives a relative and an absolute spelling of one folder the same key. Code
  // already inside a turn calls `store` directly, because awaiting a second turn on the same
  // folder would wait for itself.
  return writeQueue(resolve(itemDir), write);
}

export async function readManifest(itemDir: string): Promise<MediaItemManifest> {
  let document: unknown;

  try {
    document = JSON.parse(await readFile(join(itemDir, MEDIA_MANIFEST_FILENAME), 'utf8'));
  } catch (error) {
    // Only `JSON.parse` fails with a SyntaxError here, so this separates bad content from a failed
    // read.
    if (error instanceof SyntaxError)
      throw new PackageError('invalid-manifest', 'item.json is not valid JSON');
    if (errorCode(error) === 'ENOENT') throw new PackageError('missing-manifest', 'item.json is absent');
    throw new PackageError('io', errorMessage(error));
  }

  if (!isMediaItemManifest(document))
    throw new PackageError('invalid-manifest', 'item.json does not match schema v1');
  return document;
}

/** Null for a missing or invalid manifest. One that merely cannot be read now still fails. */
export async function readManifestIfPresent(itemDir: string): Promise<MediaItemManifest | null> {
  try {
    return await readManifest(itemDir);
  } catch (error) {
    // Swallowing this would let `ensureManifest` overwrite a good manifest with a minimal one
    // after a passing read error.
    if (errorCode(error) === 'io') throw error;
    return null;
  }
}

async function store(itemDir: string, manifest: MediaItemManifest): Promise<MediaItemManifest> {
  // The guard runs before the file is touched, so a patch with an invalid result leaves the stored
  // manifest as it was.
  if (!isMediaItemManifest(manifest)) {
    throw new PackageError('invalid-manifest', 'refusing to write a manifest that fails the v1 guard');
  }

  try {
    await replaceItemFile(join(itemDir, MEDIA_MANIFEST_FILENAME), JSON.stringify(manifest));
    return manifest;
  } catch (error) {
    throw new PackageError('io', errorMessage(error));
  }
}

/** The item folder must exist. */
export function writeManifest(itemDir: string, manifest: MediaItemManifest): Promise<MediaItemManifest> {
  return inTurn(itemDir, () => store(itemDir, manifest));
}

/** Gives an item without a readable manifest a minimal one, so that it can be patched. */
export function ensureManifest(
  itemDir: string,
  { name, masterFile, bytes }: { name: string; masterFile: string; bytes: number },
): Promise<MediaItemManifest> {
  const master = { file: masterFile, bytes, sha256: null };

  return inTurn(itemDir, async () => {
    // The check and the write share one turn, or a manifest written between them would be lost.
    return (
      (await readManifestIfPresent(itemDir)) ?? store(itemDir, { schemaVersion: 1, name, parts: { master } })
    );
  });
}

export function patchManifest(
  itemDir: string,
  changesFor: (manifest: MediaItemManifest) => Partial<MediaItemManifest>,
): Promise<MediaItemManifest> {
  return inTurn(itemDir, async () => {
    const manifest = await readManifest(itemDir);
    // The merge is shallow: a returned field replaces the whole old one, so callers that change
    // something nested must spread the old value themselves.
    return store(itemDir, { ...manifest, ...changesFor(manifest) });
  });
}

/** Replaces the facts and keeps the normalize bookkeeping. */
export function updateVideoInfo(itemDir: string, facts: VideoInfo): Promise<MediaItemManifest> {
  // `normalize` comes after the spread and so wins over any that `facts` carries.
  return patchManifest(itemDir, ({ video }) => ({
    video: { ...facts, normalize: video?.normalize ?? freshNormalizeBlock('pending') },
  }));
}

export function setNormalizeState(
  itemDir: string,
  changes: Partial<NormalizeBlock>,
): Promise<MediaItemManifest> {
  return patchManifest(itemDir, ({ video }) => {
    if (!video) throw new PackageError('invalid-manifest', 'item has no video block to patch');

    return { video: { ...video, normalize: { ...video.normalize, ...changes } } };
  });
}

/** Null removes the part. */
export async function setPart(
  itemDir: string,
  kind: ManifestPartKind,
  part: ManifestPart | null,
): Promise<MediaItemManifest> {
  // As the function is async, this reaches the caller as a rejected promise, before any turn is
  // taken.
  if (kind === 'master' && !part)
    throw new PackageError('invalid-manifest', 'the master part cannot be removed');

  // `JSON.stringify` leaves out undefined values, which is how a removed part disappears from the
  // file.
  return patchManifest(itemDir, ({ parts }) => ({ parts: { ...parts, [kind]: part ?? undefined } }));
}

export function setDisplay(itemDir: string, changes: MediaDisplaySettings): Promise<MediaItemManifest> {
  return patchManifest(itemDir, ({ display }) => ({ display: { ...display, ...changes } }));
}

export function setName(itemDir: string, name: string): Promise<MediaItemManifest> {
  return patchManifest(itemDir, () => ({ name }));
}

export function setOrigin(itemDir: string, origin: MediaOrigin): Promise<MediaItemManifest> {
  return patchManifest(itemDir, () => ({ origin }));
}
