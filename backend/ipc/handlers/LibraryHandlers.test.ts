/*
 * Runs the song channels against a real library in a temporary folder, with the sync announcements
 * mocked so that their calls can be read back. One song goes by single removal and the rest by
 * clearing, and both ways must end in one announcement for each song.
 */
import { libraryDatabasePath } from '@backend/db/libraryDb/libraryDatabase';
import { SongLibrary } from '@backend/services/library/SongLibrary';
import { notifyLibraryItemDeleted } from '@backend/services/sync/libraryChanges';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, it, onTestFinished, vi } from 'vitest';
import { callerOf } from '../testing/callerOf';
import { SongLibraryHandler } from './LibraryHandlers';

vi.mock('@backend/services/sync/libraryChanges');

it('tells library sync of every song that is deleted, or it would come back from the cloud', async () => {
  const songs = new SongLibrary(libraryDatabasePath(tempFolder()));
  onTestFinished(() => songs.close());
  songs.bulkUpsert(['a', 'b', 'c'].map((id) => ({ id, title: id, slides: [] })));
  const call = callerOf(new SongLibraryHandler(songs));

  await call('song-library:remove', 'b');
  expect(await call('song-library:clear-all')).toMatchObject({ success: true });
  // The list is exact: b comes first from the single removal, a and c follow from the clearing,
  // and b must not be announced again.
  expect(vi.mocked(notifyLibraryItemDeleted).mock.calls).toEqual(['b', 'a', 'c'].map((id) => ['song', id]));
  expect(songs.getAll()).toEqual([]);
});
