/*
 * Checks the default boxes that the two text node factories make.
 */
import { expect, it } from 'vitest';
import { makeStreamTextNode, makeTextNode } from './textNodeFactories';

it('centres a one-line box unless told otherwise', () => {
  const { x, y, width, height } = makeTextNode({ role: 'song-title', text: 'Title' });
  // One line at the default size of 64 takes 1.5 times 64, or 96 pixels, of a canvas 1080 high.
  expect([x, y, width, height]).toEqual([expect.closeTo(0.05), 0.5, 0.9, 96 / 1080]);
});

it.each(['primary', 'secondary', 'legal'] as const)('keeps a %s row inside the lower third', (tier) => {
  const { y, height } = makeStreamTextNode({ role: 'song-lyrics', text: 'Words', tier });
  expect(y).toBeGreaterThan(2 / 3);
  expect(y + height).toBeLessThanOrEqual(1);
});
