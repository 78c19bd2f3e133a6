/*
 * Checks snapping on two real geometries, built by wordsGeometryOf from the same two words, so the
 * outcomes rest on measured letters and layout. The second is set larger in another look, which
 * leaves it without side columns.
 */
import { expect, test } from 'vitest';
import { drawableSides, snapWordsAt } from './snapWords';
import { wordsGeometryOf } from './wordsFit';

const short = wordsGeometryOf({ type: 'verse', size: 'square' }, 'Be still.');
const large = wordsGeometryOf({ type: 'verse', size: 'square', look: 'modern', textScale: 2 }, 'Be still.');

test('words let go near a spot land on it, and elsewhere stay where they are', () => {
  const middle = snapWordsAt(short, { x: 0.505, y: 0.44 }, true);
  expect(middle.spot).toEqual({ position: 'middle', side: 'center' });
  expect(middle.guides.map(({ line }) => line)).toEqual(['vertical', 'horizontal']);

  expect(snapWordsAt(short, { x: 0.505, y: 0.44 }, false)).toEqual({
    at: { x: 0.505, y: 0.44 },
    guides: [],
    spot: null,
  });
  // Both middles are here more than 16 pixels from a guide, so even magnetic words stay free.
  expect(snapWordsAt(short, { x: 0.6, y: 0.6 }, true)).toMatchObject({ guides: [], spot: null });
});

test('a side that cannot hold the words is none to snap to', () => {
  expect(drawableSides(short)).toEqual(['left', 'center', 'right']);
  expect(drawableSides(large)).toEqual(['center']);
});
