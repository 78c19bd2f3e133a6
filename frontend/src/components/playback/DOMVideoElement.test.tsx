/*
 * Renders the video component with the media cache and the stores it works with, and mocks the
 * element loader so that the cache receives fake videos. A test preloads a video, renders, changes
 * props, stores or the element itself, and then checks which element the page holds and how it
 * stands. Each test uses a path of its own, since an element cached under a shared path could
 * carry its time or error into the next test.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { loadVideoElement } from '@/services/playback/cache/elementLoaders';
import { unifiedMediaCache } from '@/services/playback/cache/unifiedMediaCache';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { fakeVideo } from '@/utils/playback/testing/fakeVideo';
import { DOMVideoElement } from './DOMVideoElement';

vi.mock('@/services/playback/cache/elementLoaders');

const BOX = { width: 1920, height: 1080 };

/**
 * Has to be awaited before the render, so that the cache already holds the element. The mocked
 * result serves one load only, and the test keeps the very object that the cache hands out, which
 * lets it set a time or an error by hand.
 */
async function preload(relPath: string): Promise<HTMLVideoElement> {
  const video = fakeVideo();
  vi.mocked(loadVideoElement).mockResolvedValueOnce(video);
  await unifiedMediaCache.loadMedia(relPath, { priority: 0 });
  return video;
}

test('shows the cached element itself, which a background keeps playing from one box to the next', async () => {
  const video = await preload('sky.mp4');
  const { container, rerender } = render(
    <DOMVideoElement key="first" relPath="sky.mp4" {...BOX} isBackground loop />,
  );
  video.currentTime = 7;

  // The new key unmounts the first box and mounts a second one in the same render. A time that is
  // still 7 shows that the element was carried over and neither rewound nor replaced.
  rerender(<DOMVideoElement key="second" relPath="sky.mp4" {...BOX} isBackground loop />);

  expect(container.querySelector('video')).toBe(video);
  expect([video.currentTime, video.paused, video.loop]).toEqual([7, false, true]);
  expect(useVideoControlStore.getState().activeVideo).toBe(video);
});

test('a foreground video starts at 0, loops as it is told or as the operator chooses, and stays paused when it is muted', async () => {
  // The 3 is a leftover time, which the first render must set back to 0.
  const video = Object.assign(await preload('clip.mp4'), { currentTime: 3 });
  const { rerender } = render(<DOMVideoElement relPath="clip.mp4" {...BOX} loop muted={false} />);
  expect([video.currentTime, video.loop, video.muted]).toEqual([0, true, false]);

  act(() => useVideoControlStore.getState().pause());
  // The toggle turns loop from true to false. The rerender below still passes loop, so false there
  // shows that the operator's choice outranks the prop.
  act(() => useVideoControlStore.getState().toggleLoop());
  rerender(<DOMVideoElement relPath="clip.mp4" {...BOX} loop muted />);
  expect([video.paused, video.loop, video.muted]).toEqual([true, false, true]);
});

test("a design's video goes on where it is seen, also when a slide is passed by before it shows", async () => {
  const seen = await preload('waves.mp4');
  // All slides share one path while two of them are mounted at once, so each needs an element of
  // its own.
  const slides = (...ids: string[]) =>
    ids.map((id) => <DOMVideoElement key={id} relPath="waves.mp4" {...BOX} continues />);
  const { container, rerender } = render(slides('seen'));
  seen.currentTime = 7;

  // 'passed by' mounts next to 'seen' and is gone in the following render. 'next' must still come
  // up at 7, the time of the slide that was seen.
  rerender(slides('seen', 'passed by'));
  rerender(slides('seen', 'next'));
  expect([...container.querySelectorAll('video')].map((video) => video.currentTime)).toEqual([7, 7]);
});

test.each([true, false])('a failure is explained only on a preview (preview: %s)', async (isPreview) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The flag is part of the path, so the two runs do not share a cached element.
  const relPath = `media-library/${isPreview}/original.mp4`;
  const video = await preload(relPath);
  const { container } = render(<DOMVideoElement relPath={relPath} {...BOX} isPreview={isPreview} />);

  // The error is put on the element before the event, because the component reads it from there.
  // The async act lets the awaited classification finish before the checks.
  await act(async () => Object.assign(video, { error: { code: 3 } }).dispatchEvent(new Event('error')));

  expect(container.querySelector('video')).toBeNull();
  expect(container.textContent !== '').toBe(isPreview);
  expect(screen.queryAllByRole('button', { name: 'Re-link file' })).toHaveLength(isPreview ? 1 : 0);
});

test('a video that is on a screen plays on when its file is lost and fetched again', async () => {
  const relPath = 'media-library/lost/original.mp4';
  const video = await preload(relPath);
  const tell = (status: 'incoming' | 'synced') => {
    const item = { kind: 'media', localId: 'lost', status, isInCloud: true, lastError: null };
    act(() => useCloudSyncStatusStore.setState({ items: new Map([['media:lost', item]]) }));
  };
  const shown = () => container.querySelector('video');

  tell('incoming');
  const { container } = render(<DOMVideoElement relPath={relPath} {...BOX} isPreview={false} />);
  expect(shown()).toBeNull();
  tell('synced');
  expect(shown()).toBe(video);
  // The same status that kept the video away at first must leave it alone once it shows.
  tell('incoming');
  expect(shown()).toBe(video);
});

test('a video that is converted while it shows goes on in its new file, without a word', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const relPath = 'media-library/phone/original.mov';
  const { addMedia, updateMedia } = useUnifiedStore.getState().media;
  addMedia({ id: 'phone', type: 'video', name: 'IMG_1.MOV', ext: 'mov', relPath, addedAt: 1 });

  const video = await preload(relPath);
  const { container } = render(<DOMVideoElement relPath={relPath} {...BOX} />);
  const shown = () => container.querySelector('video');
  // The new path alone must not swap the element. It is looked up when the next box mounts, which
  // takes the failure below.
  act(() => updateMedia('phone', { relPath: 'media-library/phone/original.mp4' }));
  expect(shown()).toBe(video);

  Object.assign(video, { currentTime: 7, error: { code: 2 } });
  await act(async () => video.dispatchEvent(new Event('error')));
  // Within this second of fake time the new file must have taken over, at the 7 seconds where the
  // old one failed.
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(shown()).toMatchObject({ src: 'media://media-library/phone/original.mp4', currentTime: 7 });
  const notices = useNotificationStore.getState().history.map(({ id }) => id);
  expect(notices).not.toContain(`resource-error:media:${relPath}`);
});
