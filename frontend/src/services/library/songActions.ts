/*
 * Hides, copies and renames songs through the library client and tells the user how it went.
 * Hiding and copying offer an Undo that reverses only what the action itself changed. Copying and
 * renaming also take the cloud into account, so that the two songs of a copy are kept apart.
 */
import { copySlideWithFreshId } from '@shared/song/lyricSlides';
import type { SongData } from '@shared/song/song';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { keepRenamedCopy } from '@/services/sync/keepRenamedCopy';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { notifyInfo, notifyWarning } from '@/stores/notifications/notify';
import { offerUndo } from '@/stores/notifications/offerUndo';

/** Answers the ids that were written. */
async function writeHidden(ids: readonly string[], hidden: boolean): Promise<string[]> {
  // Unhiding writes undefined rather than false, so a visible song carries no `hidden` value.
  const results = await Promise.all(
    ids.map((id) => SongLibraryClient.updateSong(id, { hidden: hidden || undefined })),
  );
  if (results.includes(false)) notifyWarning('Could not update', 'Some songs could not be updated.');

  // `Promise.all` keeps the order of its input, so each result belongs to the id at the same
  // index.
  return ids.filter((_, index) => results[index]);
}

export async function setSongsHidden(ids: readonly string[], hidden: boolean): Promise<void> {
  // Unknown songs and those already in the wanted state drop out. When a and b are to be hidden
  // and b already is, only a is written, and Undo unhides a but leaves b hidden.
  const differing = ids.filter((id) => {
    const song = SongLibraryClient.getSong(id);
    return song && Boolean(song.hidden) !== hidden;
  });

  const changed = await writeHidden(differing, hidden);
  if (changed.length === 0) return;

  const subject = changed.length === 1 ? 'Song' : `${changed.length} songs`;
  offerUndo(`${subject} ${hidden ? 'hidden' : 'unhidden'}`, { undo: () => writeHidden(changed, !hidden) });
}

/** The name by which the cloud knows the song; here alone, its own id will do. */
async function cloudIdOf(songId: string): Promise<string> {
  // A failed lookup counts as an empty list, so the copy is still made, with the song's own id.
  const synced = await window.librarySyncAPI.listSyncedItemIds('song').catch(() => []);
  return synced.find(({ localId }) => localId === songId)?.itemId ?? songId;
}

function copyOf(song: SongData, cloudId: string): SongData {
  const versions = song.versions?.map((version) =>
    version.slides ? { ...version, slides: version.slides.map(copySlideWithFreshId) } : version,
  );

  const copy = SongLibraryClient.createSong(song.slides.map(copySlideWithFreshId), `${song.title} (copy)`);
  // Later spreads win: what `createSong` set replaces the original's values, and the last line
  // clears the fields that belong to the original alone. `withoutUndefined` then drops the cleared
  // keys, and `versions` too when the song has none.
  return withoutUndefined({
    ...song,
    ...copy,
    versions,
    keepBothWith: [cloudId],
    ...{ sharedId: undefined, cloudVersion: undefined, hidden: undefined, hiddenAsDuplicateOf: undefined },
  });
}

export async function makeSongCopy(id: string): Promise<void> {
  const song = SongLibraryClient.getSong(id);
  if (!song) return;

  const copy = copyOf(song, await cloudIdOf(id));
  // This must be asked before `addSong`, since afterwards the copy itself is in the library and
  // could be taken for the duplicate.
  const isNew = !SongLibraryClient.findDuplicateSong(copy);

  if (!(await SongLibraryClient.addSong(copy)))
    notifyWarning('Could not make a copy', 'The copy was not saved.');
  else if (isNew) offerUndo('Copy made.', { undo: () => SongLibraryClient.deleteSong(copy.id) });
  // It was merged into an earlier copy, which Undo must not delete.
  else notifyInfo('Copy made.');
}

export async function renameSong(id: string, title: string): Promise<void> {
  // This runs while the library still holds the old title; the update below replaces it.
  await keepRenamedCopy('song', id);
  if (!(await SongLibraryClient.updateSong(id, { title }))) {
    notifyWarning('Could not rename', 'The new song name was not saved.');
  }
}
