/*
 * Finds which of a set of paths have neither a file on disk nor a way to get one. A path that is
 * absent is excused when sync may still bring its item, or when it is a video whose item has
 * something else to play. Failures other than absence count as unknown and are not reported.
 */
import { join } from 'node:path';
import { isAbsenceError } from '@backend/utils/files/pathExists';
import { resolveUserDataPath } from '@backend/utils/files/pathSecurity';
import { isDerivedVideoMasterPending } from '@shared/media/derivedMedia';
import { extOf, VIDEO_EXTENSIONS } from '@shared/media/extensions';
import { MEDIA_LIBRARY_DIRNAME } from '@shared/media/libraryLayout';
import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import { holdsMaster, resolveContainedItemDir } from '../item/itemFolders';
import type { MediaIndex } from '../mediaIndex/MediaIndex';
import { type CloudSupply, NOTHING_COMING } from './cloudSupply';

/**
 * A null `index` means that recovery of a video goes by its folder alone.
 */
export interface PresenceSources {
  index: Pick<MediaIndex, 'get'> | null;
  cloud(): CloudSupply;
}

const NO_PRESENCE_SOURCES: PresenceSources = { index: null, cloud: () => NOTHING_COMING };

function lookUp(relPath: string, userDataPath: string): Promise<'present' | 'absent' | 'unknown'> {
  return resolveUserDataPath(relPath, userDataPath).then(
    () => 'present',
    (error: unknown) => (isAbsenceError(error) ? 'absent' : 'unknown'),
  );
}

/** Mirrors playback, which finds a video by its id when the path it was given has gone stale. */
async function isVideoRecoverable(
  id: string,
  userDataPath: string,
  index: PresenceSources['index'],
): Promise<boolean> {
  const row = index?.get(id);
  // When there is an index, an id it does not list is not recoverable, even if a folder with a
  // master exists.
  if (index && !row) return false;

  const standInProxy = row && isDerivedVideoMasterPending(row) ? row.proxyRelPath : null;
  if (standInProxy && (await lookUp(standInProxy, userDataPath)) === 'present') return true;

  const itemDir = await resolveContainedItemDir(join(userDataPath, MEDIA_LIBRARY_DIRNAME), id);
  return itemDir !== null && holdsMaster(itemDir);
}

/** The paths that an output would show nothing for. A path that cannot be tested is not reported. */
export async function findMissingRelPaths(
  relPaths: ReadonlySet<string>,
  userDataPath: string,
  sources = NO_PRESENCE_SOURCES,
): Promise<Set<string>> {
  // Asked once per call and shared by the paths: the reader may be lenient on its first call only,
  // so asking for each path would give them different answers.
  const coming = sources.cloud();

  const isMissing = async (relPath: string) => {
    if ((await lookUp(relPath, userDataPath)) !== 'absent') return false;

    const id = mediaIdFromLibraryRelPath(relPath);
    if (!id) return true;
    if (coming.unknown || coming.ids.has(id)) return false;

    return (
      !VIDEO_EXTENSIONS.includes(extOf(relPath)) ||
      !(await isVideoRecoverable(id, userDataPath, sources.index))
    );
  };

  const paths = [...relPaths];
  const verdicts = await Promise.all(paths.map(isMissing));

  // `Promise.all` keeps the order of its input, so each verdict sits at its path's position.
  return new Set(paths.filter((_, position) => verdicts[position]));
}
