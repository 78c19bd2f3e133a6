import { randomTag } from '../utils/randomTag';
import { copySlideWithFreshId } from './lyricSlides';
import type { LyricSlide, SongData, SongVersion } from './song';

export const ORIGINAL_VERSION_ID = 'original';

/** Every version of a song, Original included. */
export function songVersionsOf(song: SongData): SongVersion[] {
  return song.versions?.length ? song.versions : [{ id: ORIGINAL_VERSION_ID, name: 'Original' }];
}

/** The stored slides (not a copy) of a version, by default of the song's default version. */
export function flattenVersion(song: SongData, versionId = song.defaultVersionId): LyricSlide[] {
  if (versionId === ORIGINAL_VERSION_ID) return song.slides;
  return song.versions?.find((version) => version.id === versionId)?.slides ?? song.slides;
}

export function newVersionFromSlides(slides: readonly LyricSlide[], name: string): SongVersion {
  return { id: mintVersionId(), name, slides: slides.map(copySlideWithFreshId) };
}

export function newVersionFrom(song: SongData, fromId: string | undefined, name: string): SongVersion {
  return newVersionFromSlides(flattenVersion(song, fromId), name);
}

/** A version stops being the leftover of a clash once the operator renames it or changes its words. */
export function versionOwnedByUser({ madeByClash: _, ...version }: SongVersion): SongVersion {
  return version;
}

function mintVersionId(): string {
  return `v-${Date.now().toString(36)}-${randomTag(6)}`;
}
