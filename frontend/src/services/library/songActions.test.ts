/*
 * Copies one song twice through the real library client, with only the two window APIs replaced by
 * stubs. The second copy must be recognised as the first one again.
 */
import { expect, it, vi } from 'vitest';
import { SongLibraryClient as library } from '@/stores/library/SongLibraryClient';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { makeSongCopy } from './songActions';

// `vi.hoisted` runs before the imports, so the stubs are on `window` when the library modules
// load.
vi.hoisted(() => {
  const details = { key: 'G', tempo: 72, ccli: '56204', cloudVersion: 'v3' };
  const hymn = { id: 'hymn', title: 'Doxology', slides: [{ id: '1', lines: ['Praise God'] }], ...details };
  const getAll = async () => ({ ok: true, songs: [hymn] });
  const listSyncedItemIds = async () => [{ localId: 'hymn', itemId: 'cloud-hymn' }];
  Object.assign(window, {
    songLibraryAPI: { getAll, upsert: async () => ({ ok: true }) },
    librarySyncAPI: { listSyncedItemIds },
  });
});

it('a copy keeps all that is known of the song, and a second one adds no song and offers no Undo', async () => {
  await library.refresh();
  const upsertToast = vi.spyOn(useNotificationStore.getState(), 'upsertToast');
  await makeSongCopy('hymn');
  await makeSongCopy('hymn');

  expect(library.getAll()).toMatchObject([
    { title: 'Doxology' },
    { title: 'Doxology (copy)', keepBothWith: ['cloud-hymn'], key: 'G', tempo: 72, ccli: '56204' },
  ]);
  expect(library.getAll()[1]).not.toHaveProperty('cloudVersion');
  // The first call adds a song and can be undone; the second merges into it, so its toast carries
  // no action and maps to undefined.
  expect(upsertToast.mock.calls.map(([toast]) => toast.action?.label)).toEqual(['Undo', undefined]);
});
