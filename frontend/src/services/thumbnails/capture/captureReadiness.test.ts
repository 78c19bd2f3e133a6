/*
 * Drives the waits for pictures and for drawn frames with fake timers. Pictures are img elements
 * whose load state the test holds, and animation frames are queued by hand. Each test can
 * therefore decide exactly what has happened before a wait ends or is refused.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { waitForImages, waitUntilDrawn } from './captureReadiness';

const root = document.createElement('div');

function addPicture(src: string, state: { complete: boolean; naturalWidth: number }) {
  const image = root.appendChild(document.createElement('img'));
  image.setAttribute('src', src);
  // The getters read the shared state at each access, so a later change to it shows on the
  // element.
  Object.defineProperties(image, {
    complete: { get: () => state.complete },
    naturalWidth: { get: () => state.naturalWidth },
    currentSrc: { value: '' },
  });

  return () => {
    // The state changes before the event, because the waiting code reads it again once the event
    // arrives.
    Object.assign(state, { complete: true, naturalWidth: 10 });
    image.dispatchEvent(new Event('load'));
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  root.replaceChildren();
});
afterEach(() => {
  vi.useRealTimers();
});

test('waits for pictures that appear while it waits', async () => {
  const onReady = vi.fn();
  const loadFirst = addPicture('a.png', { complete: false, naturalWidth: 0 });
  void waitForImages(root, 3000).then(onReady);

  // The first pass has already listed its pictures by now, so only a second look at the root can
  // find this one.
  const loadSecond = addPicture('b.png', { complete: false, naturalWidth: 0 });
  loadFirst();
  await vi.advanceTimersByTimeAsync(1000);
  expect(onReady).not.toHaveBeenCalled();

  loadSecond();
  await vi.advanceTimersByTimeAsync(0);
  expect(onReady).toHaveBeenCalled();
});

// In the first case a.png is still pending too, but broken pictures are checked before slow ones,
// so the message names b.png alone.
test.each([
  [true, /failed to load.*: b\.png$/],
  [false, /timed out.*: a\.png, b\.png$/],
])('refuses a capture with a picture missing (complete: %s)', async (complete, message) => {
  addPicture('a.png', { complete: false, naturalWidth: 0 });
  addPicture('b.png', { complete, naturalWidth: 0 });

  // The expectation is attached before the timers run, so the rejection always has a handler.
  await Promise.all([expect(waitForImages(root, 3000)).rejects.toThrow(message), vi.runAllTimersAsync()]);
});

test('waits as long as a loaded machine takes over its frames, and refuses a capture without any', async () => {
  const frames: FrameRequestCallback[] = [];
  const drawFrame = async () => {
    // splice empties the queue first, so a frame requested by a callback waits for the next call.
    for (const callback of frames.splice(0)) callback(0);
    await vi.advanceTimersByTimeAsync(500);
  };
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation((callback) => frames.push(callback));

  const onDrawn = vi.fn();
  void waitUntilDrawn().then(onDrawn);
  await drawFrame();
  await drawFrame();
  expect(onDrawn).not.toHaveBeenCalled();
  await drawFrame();
  expect(onDrawn).toHaveBeenCalled();

  // Nothing runs the queued frames here, so the time limit is what ends the wait.
  await Promise.all([expect(waitUntilDrawn()).rejects.toThrow('no frames'), vi.runAllTimersAsync()]);
});
