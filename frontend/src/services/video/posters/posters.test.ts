/*
 * Checks the choice of moments, the verdict on a frame and the queue's retries. The rules run on
 * plain numbers and pixels, and the queue on fake timers, so no video is needed.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { judgeFrame, measureFrameStats, posterSeekPoints } from './posterRules';
import { VideoPosterQueue } from './VideoPosterQueue';

// At 3 s the first point is 1, and the next, 3, lies past the last usable moment of 2.75. At 1 s
// too little is left, so the middle is taken.
test.each([
  [NaN, [0]],
  [1, [0.5]],
  [3, [1]],
  [20, [2, 4, 6, 8]],
  [100, [5, 7, 9, 11]],
])('a video of %s s is looked at at %j', (duration, points) => {
  expect(posterSeekPoints(duration)).toEqual(points);
});

// Half the pixels of the dark words are solid, which makes them an overlay, and brightness isn't
// asked.
test.each([
  ['a picture', [40, 40, 40, 255], 'good'],
  ['a dark picture', [10, 10, 10, 255], 'dim'],
  ['black', [2, 2, 2, 255], 'blank'],
  ['dark words on nothing', [0, 0, 0, 255, 0, 0, 0, 0], 'good'],
  ['next to nothing', [255, 255, 255, 9], 'blank'],
])('%s is judged', (_what, pixels, verdict) => {
  expect(judgeFrame(measureFrameStats(new Uint8ClampedArray(pixels)))).toBe(verdict);
});

test('a video that keeps failing holds up no other, and is given up until its file changes', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());

  const tried: string[] = [];
  const queue = new VideoPosterQueue(async (_id, relPath) => {
    tried.push(relPath);
    if (relPath === 'bad.mov') throw new Error('no decoder');
    return true;
  });

  expect([
    queue.request('a', 'bad.mov'),
    queue.request('a', 'bad.mov'),
    queue.request('b', 'good.mp4'),
  ]).toEqual([true, false, true]);
  // This also runs the retry delays, so `bad.mov` has had its four attempts afterwards.
  await vi.runAllTimersAsync();

  expect([queue.request('a', 'bad.mov'), queue.request('a', 'converted.mp4')]).toEqual([false, true]);
  await vi.runAllTimersAsync();

  expect(tried).toEqual(['bad.mov', 'good.mp4', 'bad.mov', 'bad.mov', 'bad.mov', 'converted.mp4']);
});
