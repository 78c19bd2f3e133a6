/*
 * Checks which media around the slide on air an output loads ahead, and how long a picture may
 * hold its own frame back. The setup puts a service of six media slides into the store, with
 * mocked loaders and a generous video budget. `lookAhead` starts a preload and answers its
 * release, and `readyFiles` tells from the decoded images and the media cache what is held at that
 * moment.
 */
import type { PresetNode } from '@shared/presets/node';
import type { SlideV3 } from '@shared/timeline/slide';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { resourceBudgetManager } from '@/services/playback/budget/resourceBudgetManager';
import { loadImageElement, loadVideoElement } from '@/services/playback/cache/elementLoaders';
import { unifiedMediaCache } from '@/services/playback/cache/unifiedMediaCache';
import { startWithOutputs, testFrame } from '@/stores/live/testing/frames';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { fakeVideo } from '@/utils/playback/testing/fakeVideo';
import { mediaCacheKey, multiviewGroupId } from '@/utils/playback/videoSurface';
import { loadFrameResources } from './frameResources';
import { preloadUpcomingMedia } from './upcomingMedia';

vi.mock('@/services/playback/cache/elementLoaders');

const groupId = multiviewGroupId('output', 'MAIN', 'projector');
const FILES = { past: 'jpg', live: 'jpg', photo: 'jpg', film: 'mp4', sequel: 'mp4', far: 'jpg' };

const pathOf = (name: string, extension = 'jpg') => `media-library/${name}/original.${extension}`;
const lookAhead = () =>
  preloadUpcomingMedia({ role: 'MAIN', groupId, rendition: 'full', ownerDocument: document });

const decode = vi.fn(async function (this: HTMLImageElement) {});

/** Backgrounds that stand decoded, and loaded videos. */
function readyFiles(): string[] {
  // The `src` is read now and not when `decode` was called, so an image that has lost its source
  // since no longer counts.
  const pictures = decode.mock.contexts.map(({ src }) => src);
  return Object.entries(FILES).flatMap(([name, extension]) => {
    const path = pathOf(name, extension);
    const isReady =
      pictures.some((src) => src.includes(path)) ||
      unifiedMediaCache.getStatus(mediaCacheKey(path, groupId)) === 'ready';
    return isReady ? name : [];
  });
}

/**
 * A preload needs three free video places: a limit of 8 leaves them while up to 5 videos are
 * active, a limit of 2 never does.
 */
function allowVideos(maxActiveVideos: number): void {
  const budget = { maxActiveVideos, maxMemoryMB: 1000, preloadDistance: 3 };
  vi.spyOn(resourceBudgetManager, 'getBudget').mockReturnValue({
    ...budget,
    enableEffects: true,
    enableThumbnails: true,
  });
}

beforeEach(() => {
  vi.useFakeTimers();
  decode.mockClear();
  vi.spyOn(HTMLImageElement.prototype, 'decode').mockImplementation(decode);
  // The reset also drops the call counts and the endless promise that the last test gives the
  // image loader.
  vi.mocked(loadVideoElement)
    .mockReset()
    .mockImplementation(async () => fakeVideo());
  vi.mocked(loadImageElement)
    .mockReset()
    .mockImplementation(async () => new Image());
  startWithOutputs();
  allowVideos(8);

  const service = timelineOf('past live G[photo,film] sequel far');
  const slides = new Map<string, SlideV3>();
  for (const [id, extension] of Object.entries(FILES)) {
    const slide = service.slides.get(id);
    if (slide) slides.set(id, { ...slide, kind: 'media', relPath: pathOf(id, extension) });
  }

  const { timeline, live } = useUnifiedStore.getState();
  timeline.replaceTimeline({ ...service, slides });
  // With 'live' at index 1 the look-ahead starts at index 2. A distance of 3 gives photo, film and
  // sequel, and the one before is past; 'far' lies beyond.
  live.setCurrent({ id: 'live', kind: 'media', presetId: '' });
});

afterEach(() => {
  vi.useRealTimers();
});

test('an output holds the pictures around its slide and the nearest video, standing still, until it moves on', async () => {
  let release = lookAhead();
  await vi.advanceTimersByTimeAsync(60_000);
  release();
  // Taken up again with no time in between, so the video must come from the cache: the loader is
  // still expected to have run once.
  release = lookAhead();
  await vi.advanceTimersByTimeAsync(60_000);

  // The sequel is within reach, but only the nearest video is loaded. The film is second in line,
  // at position 1, hence priority 2.
  expect(readyFiles()).toEqual(['past', 'photo', 'film']);
  expect(loadVideoElement).toHaveBeenCalledExactlyOnceWith(
    `media://${pathOf('film', 'mp4')}`,
    expect.objectContaining({ autoPlay: false, muted: true, priority: 2 }),
  );

  release();
  await vi.advanceTimersByTimeAsync(3000);
  expect([readyFiles(), resourceBudgetManager.getUsage().activeVideos]).toEqual([[], 0]);
});

test("behind a verse from outside the service, an output holds what follows the operator's position", async () => {
  const { live, navigation } = useUnifiedStore.getState();
  navigation.setCurrentKey('slide:live');
  // 'heard' is not in the service. Taken as the position it would give index -1, and the
  // look-ahead would start at the first slide, with past and live.
  live.setCurrent({ id: 'heard', kind: 'verse', presetId: '' });
  const release = lookAhead();
  await vi.advanceTimersByTimeAsync(0);

  expect(readyFiles()).toEqual(['past', 'photo', 'film']);
  release();
  // The cache outlives a test, so the video has to leave it here, while the fake clock can still
  // be moved.
  await vi.advanceTimersByTimeAsync(3000);
});

test('a video is not loaded ahead into the room that the one on air may need', async () => {
  allowVideos(2);
  const release = lookAhead();
  await vi.advanceTimersByTimeAsync(0);

  expect(readyFiles()).toEqual(['past', 'photo']);
  release();
  await vi.advanceTimersByTimeAsync(3000);
});

test('a missing picture does not hold its slide back, and a slow one only briefly', async () => {
  async function isReadyAfter(name: string, waitMs: number): Promise<boolean> {
    const node: PresetNode = { id: name, type: 'image', src: pathOf(name), x: 0, y: 0, width: 1, height: 1 };
    const onReady = vi.fn();

    loadFrameResources(testFrame(name), [node]).then(onReady);
    // Even a wait of 0 lets settled promises run their callbacks, which is enough for the failed
    // load.
    await vi.advanceTimersByTimeAsync(waitMs);
    return onReady.mock.calls.length > 0;
  }

  vi.mocked(loadImageElement).mockRejectedValueOnce(new Error('404'));
  expect(await isReadyAfter('missing', 0)).toBe(true);

  // This load never settles, so only a time limit can make the frame ready. Each call starts its
  // own wait: not ready after 100 ms, ready within 900.
  vi.mocked(loadImageElement).mockReturnValue(new Promise(() => {}));
  expect([await isReadyAfter('slow', 100), await isReadyAfter('slow', 900)]).toEqual([false, true]);
});
