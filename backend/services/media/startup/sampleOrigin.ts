/*
 * Moves sample photos that carry a store origin over to the origin 'sample', in the library and in
 * both trash folders. Candidates are collected first, then matched by name with the files of the
 * sample folder, and an item is changed only if its id equals the hash of such a file. The
 * manifest is written before the index row, so a run that stops between the two leaves a state
 * that the next run can find and finish.
 */
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { createLogger } from '@backend/utils/logger';
import { extOf } from '@shared/media/extensions';
import { isStoreOrigin } from '@shared/media/mediaOrigin';
import { errorCode } from '@shared/utils/errorName';
import { hashFileMediaId } from '../item/hashFileSha256';
import { isSafeMediaId } from '../item/itemFolders';
import { findMediaItemInfo } from '../item/mediaItemInfo';
import { readManifestIfPresent, setOrigin } from '../item/mediaPackage';
import { withMediaIndex } from '../mediaIndex/MediaIndex';
import type { MediaLibrary } from '../mediaLibrary';
import { listDeletedMediaIds, RECENTLY_DELETED_DIR_NAME, STAGING_DIR_NAME } from '../trash/deletedMedia';

// Earlier versions gave the sample photos the origin "store", which hides them from the church's lists.

const log = createLogger('SampleOrigin');

interface StoreTaggedItem {
  id: string;
  name: string;
  /** The library itself, or a trash folder, which has no index. */
  home: MediaLibrary;
}

export async function listBundledSamplePhotos(sampleDir: string): Promise<string[]> {
  return (await readdir(sampleDir)).filter((name) => extOf(name) === 'jpg').sort();
}

/** False when there was nothing to do. Also mends a row that an interrupted retag left behind its manifest. */
export async function retagStoreItemToSample({ root, index }: MediaLibrary, id: string): Promise<boolean> {
  // The id is checked before it becomes part of a path. An item without a manifest has nowhere to
  // store an origin and is left as it is.
  const info = isSafeMediaId(id) ? await findMediaItemInfo(join(root, id), id) : null;
  if (!info?.manifest) return false;

  // If this write throws, the row keeps its store origin, and the next run finds the item again.
  // The other branch lets only one more case through: a manifest that already says 'sample' beside
  // a row that does not. In a trash folder the index is null, so there that case ends in false.
  if (isStoreOrigin(info.origin)) await setOrigin(join(root, id), 'sample');
  else if (info.origin !== 'sample' || !isStoreOrigin(index?.get(id)?.origin)) return false;

  withMediaIndex(index, 'origin', (rows) => rows.setOrigin(id, 'sample'));
  return true;
}

async function findStoreTaggedItems(library: MediaLibrary): Promise<StoreTaggedItem[]> {
  // The library is searched by its rows and not by its manifests, which is how a row that lags
  // behind its manifest is found.
  const rows = library.index?.getAll().filter(({ origin }) => isStoreOrigin(origin)) ?? [];
  const items = rows.map(({ id, name }) => ({ id, name, home: library }));

  for (const trashDirName of [RECENTLY_DELETED_DIR_NAME, STAGING_DIR_NAME]) {
    const home = { root: join(library.root, trashDirName), index: null };

    for (const id of await listDeletedMediaIds(home.root)) {
      // A manifest that cannot be read drops only its own item from the search.
      const manifest = await readManifestIfPresent(join(home.root, id)).catch(() => null);
      if (manifest && isStoreOrigin(manifest.origin)) items.push({ id, name: manifest.name, home });
    }
  }

  return items;
}

/** The name only saves hashing; the digest decides. Never fails. */
export async function retagBundledSamplePhotos(
  library: MediaLibrary,
  sampleDir: string,
): Promise<{ retagged: number; failed: number }> {
  const outcome = { retagged: 0, failed: 0 };

  const countFailure = (error: unknown) => {
    outcome.failed += 1;
    log.warn('Bundled sample photo retag hit errors', { code: errorCode(error) });
  };

  const retagCopiesOf = async (file: string, tagged: StoreTaggedItem[]) => {
    const namesakes = tagged.filter(({ name }) => name.toLowerCase() === file.toLowerCase());
    if (namesakes.length === 0) return;

    // Reached only when a tagged item shares the file's name, and done once per file however many
    // namesakes there are.
    const sampleId = await hashFileMediaId(join(sampleDir, file));
    for (const { id, home } of namesakes) {
      if (id === sampleId && (await retagStoreItemToSample(home, id))) outcome.retagged += 1;
    }
  };

  try {
    const tagged = await findStoreTaggedItems(library);
    // Without candidates the sample folder is not read at all, so its absence is then no failure.
    const files = tagged.length > 0 ? await listBundledSamplePhotos(sampleDir) : [];

    // An error ends the work on this file, including its remaining namesakes, and counts once; the
    // next file is still tried.
    for (const file of files) await retagCopiesOf(file, tagged).catch(countFailure);
  } catch (error) {
    countFailure(error);
  }

  if (outcome.retagged > 0) log.info('Bundled sample photos retagged', { count: outcome.retagged });
  return outcome;
}
