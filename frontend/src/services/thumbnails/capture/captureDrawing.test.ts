/*
 * Checks which part of a 1920x1080 frame is drawn into a 1000x1000 box, and where it lands.
 */
import { expect, test } from 'vitest';
import { mediaDrawRect } from './captureDrawing';

const CROP = { x: 0.5, y: 0, width: 0.25, height: 0.5 };

// For cover the larger ratio, 1000/1080, sets the scale, so 1080 source pixels span the box and
// (1920 - 1080) / 2 = 420 are cut from each side.
test.each([
  ['cover', undefined, [420, 0, 1080, 1080], [0, 0, 1000, 1000]],
  ['contain', undefined, [0, 0, 1920, 1080], [0, 218.75, 1000, 562.5]],
  ['fill', undefined, [0, 0, 1920, 1080], [0, 0, 1000, 1000]],
  ['contain', CROP, [960, 0, 480, 540], [0, 0, 1000, 1000]],
] as const)('a wide frame in a square box: %s, cropped to %j', (fit, crop, from, to) => {
  const { source, destination } = mediaDrawRect(
    { width: 1920, height: 1080 },
    { width: 1000, height: 1000 },
    fit,
    crop,
  );

  expect([source, destination].flatMap(Object.values)).toEqual(
    [...from, ...to].map((side) => expect.closeTo(side)),
  );
});
