import type { SongData } from '@shared/song/song';
import type { GroupV3 } from '@shared/timeline/group';
import { SongLibraryClient } from './SongLibraryClient';

const titleKey = (title: string) => title.trim().toLowerCase();

/**
 * The library song behind a group of the service. A group from another computer may name one that was never here; it is
 * then the only song with the same title and CCLI number. `edited` is a song as the group still has it.
 */
export function librarySongOf(
  { kind, title, songMetadata = {} }: GroupV3,
  edited?: SongData,
): SongData | undefined {
  const { songId, ccli } = songMetadata;
  if (kind !== 'SONG' || !songId) return undefined;

  const named = SongLibraryClient.getSong(songId);
  if (named || !ccli) return named ?? undefined;

  const alike = SongLibraryClient.getAllSongs()
    .map((song) => (song.id === edited?.id ? edited : song))
    .filter((song) => song.ccli === ccli && titleKey(song.title) === titleKey(title));
  return alike.length === 1 ? alike[0] : undefined;
}
