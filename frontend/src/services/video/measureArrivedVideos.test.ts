/*
 * Checks which videos get measured on two paths: the arrival listener, and the pass over items
 * that were in the library beforehand. The probe and the wait for the library are mocked, so only
 * the choice and its order are tested.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { expect, test, vi } from 'vitest';
import { recordArrivedVideo } from '@/services/media/recordVideoProbe';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { measureArrivedVideos } from './measureArrivedVideos';

vi.mock('@/services/media/recordVideoProbe');
vi.mock('@/services/media/whenLibraryLoaded');

const video = (id: string, fields: Partial<MediaItem> = {}): MediaItem => ({
  ...{ id, type: 'video', name: id, ext: 'mp4', relPath: `media-library/${id}/original.mp4`, addedAt: 0 },
  ...fields,
});

test('a video from the cloud is measured as it comes, or once the page has opened, and no other', async () => {
  let arrive = (_item: MediaItem) => {};
  vi.stubGlobal('mediaAPI', { onMediaArrived: (listener: typeof arrive) => (arrive = listener) });
  const { addMedia } = useUnifiedStore.getState().media;
  addMedia(video('early'));
  // A codec field that is set at all marks the video as measured.
  addMedia(video('silent', { audioCodec: '' }));
  addMedia(video('edit', { derivedFrom: { mediaId: 'early', recipe: 'edit' } }));

  measureArrivedVideos();
  arrive(video('late'));
  arrive({ ...video('photo'), type: 'photo' });
  const measured = () => vi.mocked(recordArrivedVideo).mock.calls.map(([{ id }]) => id);
  // 'late' comes first because the listener runs at once, while the pass over the library starts
  // after an await.
  await vi.waitFor(() => expect(measured()).toEqual(['late', 'early']));
});
