import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isAbsenceError } from '@backend/utils/files/pathExists';
import { type MediaDisplaySettings, validDisplaySettings } from '@shared/media/displaySettings';
import { extOf, PHOTO_EXTENSIONS } from '@shared/media/extensions';
import { CURRENT_THUMB_FILENAME } from '@shared/media/libraryLayout';
import {
  type ManifestDerivedFrom,
  type ManifestVideo,
  type MediaItemManifest,
  type MediaOrigin,
  readDerivedFrom,
} from '@shared/media/manifest';
import type { MediaType } from '@shared/media/mediaItem';
import { mastersAmong } from './itemFolders';
import { readManifest } from './mediaPackage';

/** What an item folder holds. Everything reads folders through this, so nothing can disagree about an item. */
export interface MediaItemInfo extends MediaDisplaySettings {
  id: string;
  type: MediaType;
  name: string;
  /** The name that the manifest records, when it records one. */
  metaName?: string;
  ext: string;
  originalFile: string;
  originalPath: string;
  /** Whether or not the file exists. */
  thumbPath: string;
  origin: MediaOrigin;
  video?: ManifestVideo;
  manifest: MediaItemManifest | null;
  derivedFrom: ManifestDerivedFrom | null;
}

/** Null when the folder holds no master. Fails only when the folder cannot be listed. */
export async function readMediaItemInfo(itemDir: string, id: string): Promise<MediaItemInfo | null> {
  const masters = mastersAmong(await readdir(itemDir));
  const [firstMaster] = masters;
  if (!firstMaster) return null;

  // One bad manifest never hides an item.
  const manifest = await readManifest(itemDir).catch(() => null);
  const metaName = manifest?.name || undefined;

  // A master that was converted may have outlived its deletion. An older version could leave two as well,
  // and then the recorded name points at the later one.
  const converted = manifest?.video?.normalize.state === 'done' ? manifest.parts.master.file : undefined;
  const originalFile =
    masters.find((file) => file === converted) ??
    masters.find((file) => metaName && extOf(file) === extOf(metaName)) ??
    firstMaster;
  const ext = extOf(originalFile);

  return {
    id,
    type: PHOTO_EXTENSIONS.includes(ext) ? 'photo' : 'video',
    name: metaName ?? originalFile,
    metaName,
    ext,
    originalFile,
    originalPath: join(itemDir, originalFile),
    thumbPath: join(itemDir, CURRENT_THUMB_FILENAME),
    ...validDisplaySettings(manifest?.display),
    origin: manifest?.origin ?? 'user',
    video: manifest?.video,
    manifest,
    derivedFrom: readDerivedFrom(manifest) ?? null,
  };
}

/** As `readMediaItemInfo`, where a folder that does not exist is no item either. */
export async function findMediaItemInfo(itemDir: string, id: string): Promise<MediaItemInfo | null> {
  try {
    return await readMediaItemInfo(itemDir, id);
  } catch (error) {
    if (isAbsenceError(error)) return null;
    throw error;
  }
}
