import type { MediaItem } from '@shared/media/mediaItem';
import { expect, it, vi } from 'vitest';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { importSingleMedia } from './importMedia';

vi.mock('@/services/video/probe/probeVideoPlayability', () => ({
  probeVideoPlayability: async () => ({ refused: true }),
}));

const CLIP: MediaItem = {
  id: 'clip',
  type: 'video',
  name: 'Clip',
  ext: 'mov',
  relPath: 'clip.mov',
  addedAt: 1,
};

it.each([
  { what: 'that this import brought', listed: [], isNew: true, deleted: [['clip']] },
  { what: 'that the library lists', listed: [CLIP], isNew: false, deleted: [] },
  { what: 'that the library holds but the page does not know', listed: [], isNew: false, deleted: [] },
])('an unplayable video $what is deleted only if it is new', async ({ listed, isNew, deleted }) => {
  const deleteMedia = vi.fn();
  vi.stubGlobal('mediaAPI', {
    deleteMedia,
    listMedia: async () => listed,
    consumeLibraryResetNotice: async () => false,
    importMedia: async () => (isNew ? { ...CLIP, addedAt: Date.now() } : CLIP),
  });
  await useUnifiedStore.getState().media.loadFromDisk();

  expect(await importSingleMedia('/clip.mov')).toEqual(listed[0]);
  expect(deleteMedia.mock.calls).toEqual(deleted);
});
