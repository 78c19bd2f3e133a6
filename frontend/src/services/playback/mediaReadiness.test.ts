/*
 * Checks when media counts as ready to be shown, and how a crossfade behaves around that wait.
 * Time is faked, so deadlines of two seconds pass at once and a test can look at the moment before
 * and after them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fakeVideo } from '@/utils/playback/testing/fakeVideo';
import { crossfadeElements } from './crossfade';
import { whenLayerMediaReady, whenVideoPlaybackSettles } from './mediaReadiness';

function layerWith(markup: string): HTMLElement {
  return Object.assign(document.createElement('div'), { innerHTML: markup });
}

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('a video settles after five advancing frames in a row, and only once', () => {
  const requestVideoFrameCallback = vi.fn();
  const onSettled = vi.fn();
  const present = (...times: number[]) => {
    // Hands each frame to the callback registered last, because a video frame callback fires once
    // and has to be requested again.
    for (const mediaTime of times) requestVideoFrameCallback.mock.lastCall?.[0](0, { mediaTime });
  };
  whenVideoPlaybackSettles(
    fakeVideo({ requestVideoFrameCallback, cancelVideoFrameCallback: vi.fn() }),
    onSettled,
    2000,
  );

  // The repeated 3 breaks the run and the count begins anew: 4, 5, 6 and 7 make four advancing
  // frames, and 8 is the fifth.
  present(1, 2, 3, 3, 4, 5, 6, 7);
  expect(onSettled).not.toHaveBeenCalled();

  present(8);
  expect(onSettled).toHaveBeenCalled();

  // Lets the deadline pass as well, which must not report the video a second time.
  vi.runAllTimers();
  expect(onSettled).toHaveBeenCalledOnce();
});

test('a layer is ready when its pictures are decoded or the time is up, but never after a cancel', async () => {
  const [decoded, stuck, cancelled] = [vi.fn(), vi.fn(), vi.fn()];
  const layerOf = (decoding: Promise<void>) => {
    const layer = layerWith('<img>');
    Object.assign(layer.firstChild ?? {}, { decode: () => decoding });
    return layer;
  };

  whenLayerMediaReady(layerOf(Promise.resolve()), decoded, 2000);
  whenLayerMediaReady(layerOf(new Promise(() => {})), stuck, 2000);
  // The trailing call is the cancel, made before the layer can report itself ready, even though it
  // holds no media to wait for.
  whenLayerMediaReady(layerWith(''), cancelled, 2000)();
  // Moves no time but lets settled promises run their callbacks, so the decoded layer reports
  // while the stuck one still has its two seconds.
  await vi.advanceTimersByTimeAsync(0);
  expect([decoded, stuck].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);

  await vi.advanceTimersByTimeAsync(2000);
  expect([decoded, stuck, cancelled].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 0]);
});

test('a layer waits for its video, but not for one that the operator has cleared from the screen', async () => {
  const ready = [true, false].map((isSeen) => {
    const layer = layerWith('<video></video>');
    // Stands in for the browser's layout, which decides whether the video is seen.
    Object.assign(layer.firstChild ?? {}, { checkVisibility: () => isSeen });
    const onReady = vi.fn();
    whenLayerMediaReady(layer, onReady, 2000);
    return onReady;
  });

  await vi.advanceTimersByTimeAsync(0);
  // No time has passed, so the visible video is still waited for, while the layer with the hidden
  // one is ready.
  expect(ready.map(({ mock }) => mock.calls.length)).toEqual([0, 1]);
});

test('a cut settles at once, and a fade cancelled while it waits never starts', async () => {
  const [frontEl, backEl] = [layerWith(''), layerWith('')];
  const onStart = vi.fn();

  const waiting = crossfadeElements({ frontEl, backEl, durationMs: 300, awaitReady: true, onStart });
  waiting.cancel();
  await vi.runAllTimersAsync();
  // The empty opacity shows that a cancelled fade leaves the incoming element's style untouched.
  expect([await waiting.finished, onStart.mock.calls.length, backEl.style.opacity]).toEqual([
    'cancelled',
    0,
    '',
  ]);

  const cut = crossfadeElements({ frontEl, backEl, durationMs: 0 });
  // The opacities are read before the `await` in the same list, so they prove that a fade of 0 ms
  // has set its end values by the time the call returns.
  expect([frontEl.style.opacity, backEl.style.opacity, await cut.finished]).toEqual(['0', '1', 'finished']);
});
