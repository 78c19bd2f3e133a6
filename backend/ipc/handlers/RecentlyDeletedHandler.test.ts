/*
 * Exercises the Recently Deleted channels over real stores in a temporary folder, together with
 * the song channels for the refusals of bad arguments. The cases cover routing by kind, which
 * deletions of media are announced to the cloud, partly failed emptying, and presets with missing
 * photos. Every case starts from openLibraries, which seeds one song and one slide deck.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { libraryDatabasePath } from '@backend/db/libraryDb/libraryDatabase';
import { SlideLibrary } from '@backend/services/library/SlideLibrary';
import { SongLibrary } from '@backend/services/library/SongLibrary';
import { MediaTrash } from '@backend/services/media/trash/MediaTrash';
import { notifyMediaDeleted, notifyMediaLost } from '@backend/services/sync/mediaSyncHooks';
import { tempFolder } from '@backend/testing/tempFolder';
import { writeFiles } from '@backend/testing/writeFiles';
import { expect, it, onTestFinished, vi } from 'vitest';
import { callerOf } from '../testing/callerOf';
import { SongLibraryHandler } from './LibraryHandlers';
import { RecentlyDeletedHandler } from './RecentlyDeletedHandler';

// With spy the real functions still run, and their calls are recorded for the tests to read.
vi.mock('@backend/services/sync/mediaSyncHooks', { spy: true });

/** The cloud still has to bring this photo. */
const COMING = { index: null, cloud: () => ({ ids: new Set(['hills']), unknown: false }) };

/**
 * Media, songs and slides share one folder, which also serves as the presets and user data folder,
 * so a test can plant files for any of them in one place.
 */
function openLibraries() {
  const folder = tempFolder();
  const songs = new SongLibrary(libraryDatabasePath(folder));
  const slides = new SlideLibrary(libraryDatabasePath(folder));
  onTestFinished(() => {
    songs.close();
    slides.close();
  });

  const stores = { media: new MediaTrash(folder), slide: slides.trash, song: songs.trash };
  const call = callerOf(
    new RecentlyDeletedHandler({ stores, presetsDir: folder, userDataPath: folder, presence: COMING }),
    new SongLibraryHandler(songs),
  );

  songs.upsert({ id: 'hymn', title: 'Abide with Me', slides: [] });
  slides.upsert({ id: 'deck', title: 'Notices' });
  return { call, folder, stores, songs };
}

it('routes each kind to its own store and lists them together, newest first', async () => {
  const { call, stores } = openLibraries();
  stores.slide.stage(['deck']);
  // The fixed early time makes the deck the older deletion. The song graduates below at the
  // present time, so it has to be listed first.
  stores.slide.graduate(['deck'], 1000);

  // The deck exists only among the slides, so the song store must report it as failed while the
  // hymn still goes through.
  expect(await call('trash:stage', 'song', ['hymn', 'deck'])).toMatchObject({
    success: true,
    ok: ['hymn'],
    failed: [{ id: 'deck' }],
  });
  await call('trash:graduate', 'song', ['hymn']);

  expect(await call('trash:list', null)).toMatchObject({
    items: [
      { kind: 'song', name: 'Abide with Me' },
      { kind: 'slide', name: 'Notices' },
    ],
  });
  expect(await call('trash:emptyAll', 'slide')).toMatchObject({ emptied: 1 });
  // Emptying the slides alone must leave the song where it is.
  expect(await call('trash:counts')).toMatchObject({ counts: { media: 0, slide: 0, song: 1 } });
});

it('deletes a picture for the whole church only when its file can still be had back', async () => {
  const { call, folder } = openLibraries();
  const ids = ['kept', 'lost', 'gone', 'again'];
  // Four states of a photo: kept has its original, lost has only its details, gone has no files at
  // all, and again has an original that returns after staging.
  writeFiles(folder, { 'kept/original.jpg': '', 'lost/item.json': '{}', 'again/original.jpg': '' });

  await call('trash:stage', 'media', ids);
  // Imported once more while Undo was on offer.
  writeFiles(folder, { 'again/original.jpg': '' });
  await call('trash:graduate', 'media', ids);
  expect(vi.mocked(notifyMediaDeleted).mock.calls).toEqual([['kept']]);
  expect(vi.mocked(notifyMediaLost).mock.calls).toEqual([['lost'], ['gone']]);
  // What was left of lost is purged. The staged copy of again stays in the trash even though the
  // photo is back in the library and was not announced.
  expect(readdirSync(join(folder, '.recently-deleted'))).toEqual(['again', 'kept']);
});

it('does not report success when emptying left something behind', async () => {
  const { call, stores } = openLibraries();
  // One deleted and one left behind give the 1 of 2 in the message; the slide and song trash are
  // empty here and add nothing.
  vi.spyOn(stores.media, 'emptyAll').mockResolvedValue({ ok: ['a'], failed: [{ id: 'b', error: 'EBUSY' }] });

  expect(await call('trash:emptyAll')).toMatchObject({
    success: false,
    error: '1 of 2 items could not be deleted',
  });
});

it('calls no photo missing that is on its way, unless asked which designs are whole already', async () => {
  const { call, folder } = openLibraries();
  const src = 'media-library/hills/original.jpg';
  // The preset names a photo that is not on disk, and the id in its path, hills, is the one the
  // fake cloud still has to bring.
  writeFiles(folder, { 'sunrise.json': JSON.stringify({ nodes: [{ id: 'n', type: 'image', src }] }) });

  expect(await call('trash:presetsMissingAssets')).toMatchObject({ missing: {} });
  expect(await call('trash:presetsMissingAssets', [], true)).toMatchObject({ missing: { sunrise: [src] } });
});

// Each row holds a channel, its arguments and the exact error. In the row of two songs the second
// has no id, so a count of 1 shows that the empty title of the first is accepted in a bulk save.
it.each([
  ['trash:stage', ['photo', []], 'Unknown library kind: photo'],
  ['trash:emptyAll', ['songs'], 'Unknown library kind: songs'],
  ['trash:purge', ['song', 'hymn'], 'Invalid payload: expected an array of ids'],
  [
    'trash:presetsMissingAssets',
    [['x'.repeat(1025)]],
    'Invalid payload: expected an array of relative paths',
  ],
  ['song-library:upsert', [{ id: '', title: 'x' }], 'Invalid song: id and title are required'],
  ['song-library:bulk-upsert', [{}], 'Invalid payload: expected an array of songs'],
  [
    'song-library:bulk-upsert',
    [[{ id: 'a', title: '' }, { title: 'b' }]],
    'Invalid payload: 1 of 2 songs missing id or title',
  ],
  ['song-library:remove', [7], 'Invalid id'],
])('refuses bad arguments to %s and changes nothing', async (channel, args, error) => {
  const { call, songs } = openLibraries();

  expect(await call(channel, ...args)).toEqual({ ok: false, success: false, error });
  // The seeded hymn is still the only song, so a refused call has neither added nor removed one.
  expect(songs.count()).toBe(1);
});
