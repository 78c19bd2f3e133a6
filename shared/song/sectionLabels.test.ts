/*
 * Checks how section names are read from free text, how tag lines survive being built and read
 * back, and how blank lines are trimmed at the edges of a text.
 */
import { describe, expect, it } from 'vitest';
import { trimEdgeBlankLines } from './blankEdges';
import { buildSectionTag, parseSectionLabel, parseSectionTag } from './sectionLabels';

describe('parseSectionLabel', () => {
  // "Chorus x2 (Final)" is not read because the repeat is looked for before "(Final)" is removed,
  // and not again afterwards. "V 1" fails since a shorthand allows no space before its number.
  it.each([
    [['Verse 1', 'Verse1', 'V1', 'Stanza 1:', 'Verse 1B', 'Verse 01', 'Verse 1 (Final)'], 'verse', 1],
    [['Refrain:', 'C', 'Final Chorus', 'Chorus x2', 'Chorus (x2)', 'Chorus 2x'], 'chorus', undefined],
    [['Pre-Chorus 2', 'PC2', 'Pre Chorus 2', 'prechorus2'], 'pre-chorus', 2],
    [['Last Verse', 'Verse B'], 'verse', undefined],
    [['Verse 0'], 'verse', 0],
    [['VerseB', 'V 1', 'I', 'Bridge: hold it', 'Chorus x2 (Final)', 'constructor', ''], undefined, undefined],
  ])('reads %j', (labels, section, sectionNumber) => {
    // toEqual takes an undefined member for a missing one, so the last row matches an empty
    // result.
    for (const label of labels) expect(parseSectionLabel(label), label).toEqual({ section, sectionNumber });
  });
});

it('reads back the tag lines it builds, and no other bracket line', () => {
  expect(parseSectionTag(` ${buildSectionTag('pre-chorus', 2)} `)).toEqual({ type: 'pre-chorus', number: 2 });
  // A number of 0 is left out of the tag, although "Verse 0" is read as 0.
  expect(buildSectionTag('verse', 0)).toBe('[Verse]');
  for (const line of ['[Chorus] twice', '[]', '[Interlude]']) expect(parseSectionTag(line)).toBeUndefined();
});

it('trims blank lines at the edges only', () => {
  expect(trimEdgeBlankLines('\r\n \na\n\nb\n\n')).toBe('a\n\nb');
  expect(trimEdgeBlankLines(' \n\n')).toBe('');
});
