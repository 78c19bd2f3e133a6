/*
 * Checks the emphasis parser on fixed examples, then with random runs that marks written out can
 * be read back.
 */
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { type EmphasisRun, markedTextOf, parseEmphasisRuns } from './emphasis';

test.each([
  [
    '**God** is *love*',
    [{ text: 'God', bold: true, accent: true }, { text: ' is ' }, { text: 'love', italic: true }],
  ],
  ['***Amen***', [{ text: 'Amen', bold: true, italic: true, accent: true }]],
  ['2 * 3', [{ text: '2 * 3' }]],
  ['**one\ntwo**', [{ text: '**one\ntwo**' }]],
  ['', [{ text: '' }]],
])('reads the marks of %j', (text, runs) => {
  expect(parseEmphasisRuns(text)).toEqual(runs);
});

test('whatever is emphasised reads back with the same letters in the same emphasis', () => {
  const flag = fc.constantFrom(true as const, undefined);
  // The letters leave out the asterisk, which would be read as a mark.
  const run = fc.record({ text: fc.stringMatching(/^[ab \n]{0,4}$/), bold: flag, italic: flag });
  // White space is compared without its flags, because writing marks moves it outside them: a bold
  // 'a ' comes back as a bold 'a' and a plain space.
  const letters = (runs: EmphasisRun[]) =>
    runs.flatMap(({ text, bold, italic }) =>
      [...text].map((letter) => (letter.trim() ? [letter, bold, italic] : letter)),
    );

  fc.assert(
    fc.property(fc.array(run), (runs) => {
      expect(letters(parseEmphasisRuns(markedTextOf(runs)))).toEqual(letters(runs));
    }),
  );
});
