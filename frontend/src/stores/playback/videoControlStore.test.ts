/*
 * Runs the real control store against fake video elements, with one library item behind them that
 * has a master and a proxy. Each test registers copies on certain outputs, gives commands or
 * removes copies, and then reads both the elements and the store, since the two have to agree.
 * Because the store outlives a test, the videos, volume and mute are reset before each one.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { fakeVideo } from '@/utils/playback/testing/fakeVideo';
import { mediaCacheKey, multiviewGroupId, type SurfaceKind } from '@/utils/playback/videoSurface';
import { useUnifiedStore } from '../unifiedStore';
import { useVideoControlStore } from './videoControlStore';

/**
 * Both paths belong to library item 1, so they count as the same media although the files differ.
 */
const MASTER = 'media-library/1/original.mp4';
const PROXY = 'media-library/1/proxy720.mp4';
const store = useVideoControlStore.getState;

function show(path: string, kind: SurfaceKind, output: string, isBackground = false, suffix = '') {
  const video = fakeVideo();
  store().registerVideo(video, mediaCacheKey(path, multiviewGroupId(kind, output) + suffix), isBackground);
  return video;
}

beforeEach(() => {
  store().stopAllVideos();
  useVideoControlStore.setState({ volume: 1, volumeAtStart: 1, muted: false });
  // The item has to be listed, because the proxy's path is traced to its master through the
  // library. Unlisted, each path would be its own key and the copies would not belong together.
  useUnifiedStore
    .getState()
    .media.addMedia({ id: '1', type: 'video', name: 'Clip', ext: 'mp4', relPath: MASTER, addedAt: 0 });
});

test('commands reach every copy, and the transport follows the active one', () => {
  const copies = [show(MASTER, 'output', 'MAIN'), show(PROXY, 'preview', 'MAIN')];

  store().togglePlayPause();
  store().seek(4);
  // Beyond the range on purpose: 1.5 is clamped to 1.
  store().setVolume(1.5);

  expect(copies.map(({ paused, currentTime }) => [paused, currentTime])).toEqual([
    [false, 4],
    [false, 4],
  ]);
  expect(store()).toMatchObject({ paused: false, currentTime: 4, duration: 10, volume: 1 });
});

// The duration is 10. At 9.7 only 0.3 s remain, within the 0.5 s that count as the end, so it
// starts over; at 5 it simply plays on.
test.each([
  [9.7, 0],
  [5, 5],
])('playing from the start at %d s goes on from %d s', (position, expected) => {
  const video = Object.assign(show(MASTER, 'output', 'MAIN'), { currentTime: position });
  store().playFromStart();

  expect([video.currentTime, video.paused]).toEqual([expected, false]);
});

test('the loop choice covers both renditions of a file, restarts an ended copy and ends with that showing', () => {
  const other = show('other.mp4', 'output', 'STREAM');
  // The element is marked as ended because a clip that has ended must be sent back to 0 and played
  // once looping is turned on.
  const output = Object.assign(show(MASTER, 'output', 'MAIN'), { ended: true, currentTime: 10 });
  const preview = show(PROXY, 'preview', 'MAIN');

  store().toggleLoop();

  expect([output.loop, preview.loop, other.loop]).toEqual([true, true, false]);
  expect([output.currentTime, output.paused]).toEqual([0, false]);
  expect(store().loopChoices).toEqual({ [MASTER]: true });

  for (const copy of [output, preview]) store().unregisterVideo(copy);
  expect(store().loopChoices).toEqual({});
});

test('each clip has the volume that the operator set, unless the last one was faded out', () => {
  const volumeOfNext = (path: string) => {
    // Everything showing is taken away first, so that the next clip begins a showing of its own
    // instead of joining one.
    for (const { element } of store().registeredVideos.values()) store().unregisterVideo(element);
    return show(path, 'output', 'MAIN').volume;
  };
  volumeOfNext('first.mp4');
  store().setVolume(0.4);
  expect(volumeOfNext('second.mp4')).toBe(0.4);

  // A fade in steps down to 0. The starting volume stays at 0.4 meanwhile, and the third clip
  // takes that up.
  for (const volume of [0.2, 0.05, 0]) store().setVolume(volume);
  // A screen that opens now must stay as silent as the others.
  expect(show('second.mp4', 'output', 'STREAM').volume).toBe(0);
  expect(volumeOfNext('third.mp4')).toBe(0.4);

  store().toggleMute();
  store().setVolume(0);
  expect(store().muted).toBe(true);
  store().setVolume(0.6);
  expect(store().muted).toBe(false);
});

test('a second after the start, silent copies that are off go to the place of the one that is heard', () => {
  vi.useFakeTimers();
  // Registered before any expectation, so that real timers return even when the test fails.
  onTestFinished(() => void vi.useRealTimers());
  const copies = [
    Object.assign(show(MASTER, 'output', 'MAIN'), { currentTime: 3 }),
    Object.assign(show(MASTER, 'output', 'STREAM'), { currentTime: 1.2, muted: true }),
    Object.assign(show(PROXY, 'preview', 'MAIN'), { currentTime: 2.95, muted: true }),
  ];
  store().play();

  vi.advanceTimersByTime(1000);
  // The second copy is 1.8 s off and moves to 3 plus the 0.1 s allowed for seeking. The third is
  // off by 0.05 s, within the tolerated 0.1 s, and is left alone.
  expect(copies.map(({ currentTime }) => currentTime)).toEqual([3, 3.1, 2.95]);
});

test('control stays with one copy of a background, and passes to its nearest sibling', () => {
  const stream = show(MASTER, 'output', 'STREAM', true);
  const loopCopy = show(MASTER, 'preview', 'MAIN', true, ':loop1');
  const preview = show(MASTER, 'preview', 'MAIN', true);
  expect(store().activeVideo).toBe(stream);

  store().promoteActiveByOutput('MAIN');
  // The loop copy was registered earlier, yet the original in the preview is preferred.
  expect(store().activeVideo).toBe(preview);

  store().unregisterVideo(preview);
  expect(store().activeVideo).toBe(loopCopy);

  store().unregisterVideo(loopCopy);
  store().unregisterVideo(stream);
  // An element that was taken out must no longer move the transport.
  stream.dispatchEvent(new Event('timeupdate'));
  expect(store()).toMatchObject({ activeVideo: null, paused: true, duration: 0 });
});
