/*
 * Checks when decoded pictures are dropped, under fake timers and with the release call of
 * `appAPI` mocked. `show` commits frames to the store, which the watch from `keepPictureMemoryLow`
 * counts and which restart its timer. The tests then move the clock and see how often the browser
 * was asked.
 */
import type { PresetNode } from '@shared/presets/node';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { outputs, startWithOutputs, testFrame } from '@/stores/live/testing/frames';
import { useTransitionsStore } from '@/stores/live/transitionsStore';
import { keepPictureMemoryLow, onPicturesReleased } from './pictureMemory';

const releaseCaches = vi.fn(async () => {});
const onReleased = vi.fn();
let stops: (() => void)[];

const nodeOf = (type: 'image' | 'video', name: string): PresetNode => {
  const src = `media-library/${name}/original`;
  return { id: name, type, src, x: 0, y: 0, width: 1, height: 1 };
};

function show(...names: string[]): void {
  for (const name of names) {
    const nodes = [nodeOf(name.startsWith('film') ? 'video' : 'image', name)];
    // The random suffix makes each commit a new frame, so a repeated 'e' changes the frames but
    // not the picture.
    outputs().directCommitAllFrames({ MAIN: testFrame(`${name}-${Math.random()}`, 'MAIN', { nodes }) });
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  vi.stubGlobal('appAPI', { system: { releaseCaches } });
  startWithOutputs();
  useTransitionsStore.setState({ durationMs: 0 });
  stops = [keepPictureMemoryLow(), onPicturesReleased(onReleased)];
});

afterEach(() => {
  for (const stop of stops) stop();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('decoded pictures are let go of once many were shown and the operator rests, and then made ready anew', async () => {
  // Five changes of picture count and the repeated 'e' does not, which stays under the limit of 6
  // until the next 'a'.
  show('a', 'b', 'c', 'd', 'e', 'e', 'e');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(releaseCaches).not.toHaveBeenCalled();

  show('a');
  await vi.advanceTimersByTimeAsync(1000);
  expect(releaseCaches).not.toHaveBeenCalled();

  await vi.advanceTimersByTimeAsync(1000);
  expect([releaseCaches, onReleased].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);

  show('b', 'c');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(releaseCaches).toHaveBeenCalledOnce();
});

test('nothing is let go of while a slide is being changed or a video plays', async () => {
  // Six pictures suffice, but the film on air ends the release before the count is reset, so they
  // still count after the flip.
  show('a', 'b', 'c', 'd', 'e', 'f', 'film');
  await vi.advanceTimersByTimeAsync(10_000);

  show('g');
  outputs().setAllStagedFrames({ MAIN: testFrame('next') });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(releaseCaches).not.toHaveBeenCalled();

  // The wait grows with the fade, to 5000 + 1500 ms: nothing at 5000, one release by 10000.
  useTransitionsStore.setState({ durationMs: 5000 });
  outputs().executeFlip();
  await vi.advanceTimersByTimeAsync(5000);
  expect(releaseCaches).not.toHaveBeenCalled();

  await vi.advanceTimersByTimeAsync(5000);
  expect(releaseCaches).toHaveBeenCalledOnce();
});
