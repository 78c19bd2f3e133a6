/*
 * Edits a list of four verses in different ways and checks, for each resulting text, the position
 * of the old text it came from. An added text has undefined.
 */
import { expect, it } from 'vitest';
import { matchEditedTexts } from './matchEditedTexts';

/**
 * The refrain stands at both 1 and 3, so a match by text alone could not tell the two apart.
 */
const VERSES = [
  'Amazing grace, how sweet the sound',
  'Haleluya',
  'I once was lost, but now am found',
  'Haleluya',
];
const [first = '', refrain = '', second = ''] = VERSES;

// In the verse cut in two, the first 14 letters, "Amazing grace,", keep origin 0 and the rest
// counts as added.
it.each<[string, string[], (number | undefined)[]]>([
  ['nothing', VERSES, [0, 1, 2, 3]],
  ['a typo in every refrain', [first, 'Hallelujah', second, 'Hallelujah'], [0, 1, 2, 3]],
  [
    'a verse and its refrain added',
    [first, refrain, 'Through many dangers', refrain, second, refrain],
    [0, 1, undefined, undefined, 2, 3],
  ],
  [
    'a typo beside a new verse',
    ['Amazing grace, how sweet a sound', 'Yea, when this flesh shall fail'],
    [0, undefined],
  ],
  [
    'a verse that took the place of another',
    [first, refrain, 'Through many dangers', refrain],
    [0, 1, undefined, 3],
  ],
  [
    'a verse cut in two',
    [first.slice(0, 14), first.slice(14), refrain, second, refrain],
    [0, undefined, 1, 2, 3],
  ],
  ['verses that changed places', [second, refrain, first, refrain], [2, 3, 0, 1]],
  ['nothing left', [], []],
])('tells where each slide comes from after an edit: %s', (_, after, origins) => {
  expect(matchEditedTexts(VERSES, after)).toEqual(origins);
});
