/*
 * Resolves the song and version ids held by the lyric editor to entries of the library, and
 * renders anew when the ids or the library's song change.
 */
import { songVersionsOf } from '@shared/song/versions';
import { useSyncExternalStore } from 'react';
import { findVersion } from '@/services/songs/songVersions';
import type { OpenVersion } from '@/services/songs/versionCommands';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useLyricEditorStore } from '@/stores/songs/lyricEditorStore';

/** Nothing for a song that is not in the library: it has no versions. */
export function useOpenVersion(): OpenVersion | undefined {
  const songId = useLyricEditorStore((state) => state.songId);
  const versionId = useLyricEditorStore((state) => state.versionId);
  const song = useSyncExternalStore(SongLibraryClient.subscribe, () =>
    songId ? SongLibraryClient.getSong(songId) : null,
  );
  if (!song) return undefined;

  // An id that the song does not know falls back to the first version.
  const version = findVersion(song, versionId) ?? songVersionsOf(song)[0];
  return version && { song, version };
}
