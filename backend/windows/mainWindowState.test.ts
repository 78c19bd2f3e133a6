import { expect, it } from 'vitest';
import { initialBounds, loadSavedWindowState } from './mainWindowState';

const displays = [{ bounds: { x: -1280, y: 0, width: 1280, height: 720 } }];
const size = { width: 1100, height: 700 };

it.each([
  ['on a screen', { x: -1280, y: 10, ...size }, { x: -1280, y: 10, ...size }],
  ['on its right edge', { x: 0, y: 10, ...size }, size],
  ['with no width', { x: 5000, y: 0, width: 0, height: 700 }, { width: 1600, height: 700 }],
  ['of the wrong shape', { x: '-20', y: 10, ...size }, { width: 1600, height: 900 }],
])('opens the window sensibly from a saved state %s', (_, saved, bounds) => {
  const state = loadSavedWindowState({ get: () => saved, set: () => {} });

  expect(initialBounds(state, displays)).toEqual(bounds);
});
