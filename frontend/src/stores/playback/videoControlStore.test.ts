import { beforeEach, expect, test } from 'vitest';
import { fakeVideo } from '@/utils/playback/testing/fakeVideo';
import { mediaCacheKey, multiviewGroupId, type SurfaceKind } from '@/utils/playback/videoSurface';
import { useUnifiedStore } from '../unifiedStore';
import { useVideoControlStore } from './videoControlStore';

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
  useVideoControlStore.setState({ loopPreferences: {} });
  useUnifiedStore
    .getState()
    .media.addMedia({ id: '1', type: 'video', name: 'Clip', ext: 'mp4', relPath: MASTER, addedAt: 0 });
});

test('commands reach every copy, and the transport follows the active one', () => {
  const copies = [show(MASTER, 'output', 'MAIN'), show(PROXY, 'preview', 'MAIN')];

  store().togglePlayPause();
  store().seek(4);
  store().setVolume(1.5);

  expect(copies.map(({ paused, currentTime }) => [paused, currentTime])).toEqual([
    [false, 4],
    [false, 4],
  ]);
  expect(store()).toMatchObject({ paused: false, currentTime: 4, duration: 10, volume: 1 });
});

test.each([
  [9.7, 0],
  [5, 5],
])('playing from the start at %d s goes on from %d s', (position, expected) => {
  const video = Object.assign(show(MASTER, 'output', 'MAIN'), { currentTime: position });
  store().playFromStart();

  expect([video.currentTime, video.paused]).toEqual([expected, false]);
});

test('the loop choice covers both renditions of a file, restarts an ended copy and is saved', () => {
  const other = show('other.mp4', 'output', 'STREAM');
  const output = Object.assign(show(MASTER, 'output', 'MAIN'), { ended: true, currentTime: 10 });
  const preview = show(PROXY, 'preview', 'MAIN');

  store().toggleLoop();

  expect([output.loop, preview.loop, other.loop]).toEqual([true, true, false]);
  expect([output.currentTime, output.paused]).toEqual([0, false]);
  expect(JSON.parse(localStorage.getItem('kesrin-video-preferences') ?? '').state).toEqual({
    loopPreferences: { [MASTER]: true },
  });
});

test('control stays with one copy of a background, and passes to its nearest sibling', () => {
  const stream = show(MASTER, 'output', 'STREAM', true);
  const loopCopy = show(MASTER, 'preview', 'MAIN', true, ':loop1');
  const preview = show(MASTER, 'preview', 'MAIN', true);
  expect(store().activeVideo).toBe(stream);

  store().promoteActiveByOutput('MAIN');
  expect(store().activeVideo).toBe(preview);

  store().unregisterVideo(preview);
  expect(store().activeVideo).toBe(loopCopy);

  store().unregisterVideo(loopCopy);
  store().unregisterVideo(stream);
  stream.dispatchEvent(new Event('timeupdate'));
  expect(store()).toMatchObject({ activeVideo: null, paused: true, duration: 0 });
});
