/*
 * Pins the limits at which a song's labels count as too few or too many.
 */
import { expect, it } from 'vitest';
import { needsLabelWarning } from './labelWarning';
import { parseSectionLabel } from './sectionLabels';

const slidesOf = (labels: string) =>
  labels.split(' ').map((label, index) => ({ id: `${index}`, lines: ['la'], ...parseSectionLabel(label) }));

// Three labels on six slides are just enough, on seven too few. Of seven verse numbers, four used
// once warn (4 × 2 ≥ 7), three do not.
it.each([
  ['v1 c v1 c', true],
  ['v1 c b - - -', false],
  ['v1 c b - - - -', true],
  ['v1 v2 v3 v4 v5 v6', false],
  ['v1 v2 v3 v4 v5 v5 v6 v6 v7 v7', true],
  ['v1 v2 v3 v4 v4 v5 v5 v6 v6 v7 v7', false],
  ['blank blank', false],
])('a song labelled "%s" is warned about: %s', (labels, warned) => {
  expect(needsLabelWarning(slidesOf(labels))).toBe(warned);
  expect(needsLabelWarning(slidesOf(labels), true)).toBe(false);
});
