/*
 * Changes the versions of a song in the library and finds the one in use. Each write goes through
 * writeSong, which hands the stored song to a callback that answers either the fields to change or
 * the reason why it can't be done. A reason becomes a notice and `false`, so callers have no
 * failure to tell themselves. Names are checked in askVersionName alone; the writing functions
 * take them as they come.
 */
import { copySlideWithFreshId, sameSlideWords } from '@shared/song/lyricSlides';
import type { LyricSlide, SongData, SongVersion } from '@shared/song/song';
import { ORIGINAL_VERSION_ID, songVersionsOf, versionOwnedByUser } from '@shared/song/versions';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { notify } from '@/stores/notifications/notify';

const MAX_VERSION_NAME_LENGTH = 60;

const MESSAGES = {
  name_empty: 'Give the version a name.',
  name_too_long: 'That name is too long. Try a shorter one.',
  song_not_found: "This song isn't in your library anymore.",
  version_not_found: "That version isn't in this song anymore.",
  original_locked: "Original can't be deleted.",
  save_failed: "Couldn't save that change. Try again.",
};

type VersionFailure = keyof typeof MESSAGES;

/**
 * Answers false so that callers can return it straight on. Only save_failed, where a change is
 * lost, shows as an error that must be seen.
 */
function fail(reason: VersionFailure): false {
  const isLost = reason === 'save_failed';
  notify(MESSAGES[reason], { type: isLost ? 'error' : 'warning', critical: true, mustBeSeen: isLost });
  return false;
}

/** Makes one update from the song as it is stored now. A failure is shown to the operator and answers false. */
async function writeSong(
  songId: string,
  changesOf: (song: SongData) => Partial<SongData> | VersionFailure,
): Promise<boolean> {
  const song = SongLibraryClient.getSong(songId);
  const changes = song ? changesOf(song) : 'song_not_found';
  if (typeof changes === 'string') return fail(changes);

  return (await SongLibraryClient.updateSong(songId, changes)) || fail('save_failed');
}

export function findVersion(song: SongData, versionId: string | undefined): SongVersion | undefined {
  return songVersionsOf(song).find(({ id }) => id === versionId);
}

/** The version that a service takes when the song is added to it. */
export function defaultVersionIdOf(song: SongData): string {
  // A default whose version is gone falls back to Original, just as no default does.
  return findVersion(song, song.defaultVersionId)?.id ?? ORIGINAL_VERSION_ID;
}

/** Nothing when the operator cancels, or gives a name that won't do. */
export async function askVersionName(
  question: Parameters<typeof notify.prompt>[0],
): Promise<string | undefined> {
  const name = (await notify.prompt(question))?.trim();
  // Cancelling ends in silence, while a name of spaces is trimmed to nothing and told as
  // name_empty. One of 60 characters passes, one of 61 does not.
  if (name === undefined) return undefined;
  if (name && name.length <= MAX_VERSION_NAME_LENGTH) return name;

  fail(name ? 'name_too_long' : 'name_empty');
  return undefined;
}

export function addVersion(
  songId: string,
  version: SongVersion,
  details?: Partial<SongData>,
): Promise<boolean> {
  // The list comes after the details, so that `versions` among them could not replace it.
  return writeSong(songId, (song) => ({ ...details, versions: [...songVersionsOf(song), version] }));
}

/**
 * Looks for the version first, since the map alone would write an unchanged list and answer true
 * for a version that is gone.
 */
function changeVersion(songId: string, versionId: string, change: (version: SongVersion) => SongVersion) {
  return writeSong(songId, (song) =>
    findVersion(song, versionId)
      ? {
          versions: songVersionsOf(song).map((version) =>
            version.id === versionId ? change(version) : version,
          ),
        }
      : 'version_not_found',
  );
}

export function renameVersion(songId: string, versionId: string, name: string): Promise<boolean> {
  return changeVersion(songId, versionId, (version) =>
    version.name === name ? version : { ...versionOwnedByUser(version), name },
  );
}

/** For a version other than Original, whose slides are the song's own. */
export function saveVersionSlides(songId: string, versionId: string, slides: LyricSlide[]): Promise<boolean> {
  // The slides are stored even when their words are the same, but only changed words pass the
  // version through versionOwnedByUser.
  return changeVersion(songId, versionId, (version) => ({
    ...(sameSlideWords(version.slides ?? [], slides) ? version : versionOwnedByUser(version)),
    slides: slides.map(copySlideWithFreshId),
  }));
}

export function deleteVersion(songId: string, versionId: string): Promise<boolean> {
  return writeSong(songId, (song) => {
    if (versionId === ORIGINAL_VERSION_ID) return 'original_locked';
    if (!findVersion(song, versionId)) return 'version_not_found';

    // The default goes along with the version it names. For any other version the spread of
    // `false` adds no field, and the default stays.
    return {
      versions: songVersionsOf(song).filter(({ id }) => id !== versionId),
      ...(song.defaultVersionId === versionId && { defaultVersionId: undefined }),
    };
  });
}

/** Makes the version the one used when the song is added, or gives that back to Original. */
export function toggleUseWhenAdded(songId: string, versionId: string): Promise<boolean> {
  return writeSong(songId, (song) => {
    if (!findVersion(song, versionId)) return 'version_not_found';

    // With "b" as the default, toggling "b" clears it, and toggling "c" stores "c".
    const usesOriginal = versionId === ORIGINAL_VERSION_ID || versionId === song.defaultVersionId;
    return { defaultVersionId: usesOriginal ? undefined : versionId };
  });
}
