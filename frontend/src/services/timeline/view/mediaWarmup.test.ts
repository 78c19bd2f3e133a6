/*
 * Checks which rendition of a nearby video is read ahead, by catching the request that the warm-up
 * sends.
 */
import { aSlide } from '@shared/timeline/testing/timelineOf';
import { expect, it, onTestFinished, vi } from 'vitest';
import { navigation, openService } from '@/stores/timeline/testing/service';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { presentKeyOfSlide } from '@/utils/timeline/navigation/keys';
import { keepNearbyMediaWarm } from './mediaWarmup';

it('reads ahead in the file that the screens will play, not in the preview copy', async () => {
  const relPath = 'media-library/clip/original.mp4';
  const proxyRelPath = 'media-library/clip/proxy.mp4';
  const fetch = vi.fn(async (_url: string) => new Response());
  vi.stubGlobal('fetch', fetch);

  openService('a film', { slides: { film: { kind: 'media', mediaType: 'video', relPath } } });
  useUnifiedStore.getState().media.addMedia({
    id: 'clip',
    type: 'video',
    name: 'Clip',
    ext: 'mp4',
    relPath,
    proxyRelPath,
    addedAt: 1,
  });

  // The warm-up starts at once and is stopped when the test ends. It must be listening before the
  // key is set, as it reacts to changes of the key.
  onTestFinished(keepNearbyMediaWarm());
  navigation().setCurrentKey(presentKeyOfSlide(aSlide('a')));

  // The film is one row after a, so it is within reach. Waiting is needed because the read starts
  // only after the position has settled for 150 ms.
  await vi.waitFor(() => expect(fetch).toHaveBeenCalledOnce());
  expect(fetch.mock.lastCall?.[0]).toContain(relPath);
});
