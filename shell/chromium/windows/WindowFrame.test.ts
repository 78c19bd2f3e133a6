/*
 * Checks how far a window is moved down, and shortened, to make room for its title bar.
 */
import { expect, it } from 'vitest';
import { belowTitleBar } from './WindowFrame';

it('leaves room for the title bar on a screen that the window fills, and elsewhere leaves the window alone', () => {
  const workArea = { x: 0, y: 24, width: 1366, height: 744 };
  // The top must be at least 24 + 40 = 64, so 40 pixels move from the height to `y`, and the
  // bottom edge stays at 768.
  expect(belowTitleBar(workArea, workArea)).toEqual({ x: 0, y: 64, width: 1366, height: 704 });

  const lower = { x: 20, y: 64, width: 1024, height: 640 };
  expect(belowTitleBar(lower, workArea)).toEqual(lower);
});
