import { expect, it, vi } from 'vitest';
import { SongLibraryClient as library } from '@/stores/library/SongLibraryClient';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { makeSongCopy } from './songActions';

vi.hoisted(() => {
  const hymn = { id: 'hymn', title: 'Doxology', slides: [{ id: '1', lines: ['Praise God'] }] };
  const getAll = async () => ({ ok: true, songs: [hymn] });
  const listSyncedItemIds = async () => [{ localId: 'hymn', itemId: 'cloud-hymn' }];
  Object.assign(window, {
    songLibraryAPI: { getAll, upsert: async () => ({ ok: true }) },
    librarySyncAPI: { listSyncedItemIds },
  });
});

it('a second copy adds no song, and offers no Undo', async () => {
  await library.refresh();
  const upsertToast = vi.spyOn(useNotificationStore.getState(), 'upsertToast');
  await makeSongCopy('hymn');
  await makeSongCopy('hymn');

  expect(library.getAll()).toMatchObject([
    { title: 'Doxology' },
    { title: 'Doxology (copy)', keepBothWith: ['cloud-hymn'] },
  ]);
  expect(upsertToast.mock.calls.map(([toast]) => toast.action?.label)).toEqual(['Undo', undefined]);
});
