/*
 * Checks how slides are grouped into runs and which letter each run gets.
 */
import type { LyricSlide } from '@shared/song/song';
import { expect, it } from 'vitest';
import { sectionRunsOf } from './sectionRuns';

it('gives one letter for each run of played slides with one label', () => {
  // The hidden bridge does not split the two verse 1 slides around it, and the custom label is
  // trimmed before its initial is taken.
  const labels: Array<Partial<LyricSlide>> = [
    {},
    { section: 'verse', sectionNumber: 1 },
    { section: 'bridge', hidden: true },
    { section: 'verse', sectionNumber: 1 },
    { section: 'verse', sectionNumber: 2 },
    { customLabel: ' response' },
    { section: 'chorus' },
  ];
  const runs = sectionRunsOf(labels.map((label, index) => ({ id: `${index}`, lines: [], ...label })));

  expect(runs.map(({ letter }) => letter)).toEqual(['?', 'V1', 'V2', 'R', 'C']);
});
