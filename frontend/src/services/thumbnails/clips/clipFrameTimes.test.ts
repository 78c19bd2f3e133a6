/*
 * Checks frame counts at 24 fps with an 8 second cap.
 */
import { expect, test } from 'vitest';
import { clipFrameTimes } from './clipFrameTimes';

// From 0.5 to 2 s gives 1.5 * 24 = 36 frames; 600 s and NaN both give 8 * 24 = 192; a start beyond
// the end still gives one.
test.each([
  { firstTimestamp: 0, durationSeconds: 2, frames: 48 },
  { firstTimestamp: 0.5, durationSeconds: 2, frames: 36 },
  { firstTimestamp: 0, durationSeconds: 600, frames: 192 },
  { firstTimestamp: 0, durationSeconds: Number.NaN, frames: 192 },
  { firstTimestamp: 3, durationSeconds: 2, frames: 1 },
])('a video from $firstTimestamp to $durationSeconds s gives $frames frames', ({ frames, ...source }) => {
  const times = clipFrameTimes(source, 24, 8);
  expect([times.length, times[0]]).toEqual([frames, source.firstTimestamp]);
});
