/*
 * Steps through sketched timelines and compares the key that each press leads to. Round brackets
 * mark an open group and square brackets a collapsed one. The large table tries each position in
 * both directions, and the later tests cover the two ends, the options and the preview of the next
 * row.
 */
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, it } from 'vitest';
import { makeGapKey as gap } from './keys';
import { projectPresentables } from './projection';
import {
  getNextPresentable,
  getPreviousPresentable,
  type NavigationTarget,
  peekNextUnit,
  targetOf,
} from './stepping';

function project(sketch: string) {
  const { timelineOrder, slides, groups } = timelineOf(sketch);
  return { projection: projectPresentables(timelineOrder, slides, groups), groups };
}

/** A "+" marks a target whose group must be opened first. */
const describeTarget = (target: NavigationTarget | null) =>
  target && `${target.key}${target.needsExpand ? '+' : ''}`;

// A header as the last row leads to itself with a "+", since its slides have not been shown yet.
// With a row after it, as in "G[a] s", the step goes on to that row.
it.each([
  // timeline, current key, next, previous
  ['', null, null, null],
  ['a b', null, 'slide:a', 'slide:b'],
  ['G(a,b) s', 'child:G:b', 'slide:s', 'child:G:a'],
  ['G[a,b] s H[c]', 'slide:s', 'header:H+', 'child:G:b+'],
  ['s G[]', 'slide:s', 'header:G', null],
  ['G[a] s', 'header:G', 'slide:s', null],
  ['s G[a,b]', 'header:G', 'header:G+', 'slide:s'],
  ['s G[a,b]', 'child:G:a', 'child:G:b+', 'slide:s'],
  ['G[a,b] H[c]', 'child:G:b', 'header:H+', 'child:G:a+'],
  ['a c', gap('slide:a', 'slide:c'), 'slide:c', 'slide:a'],
  ['a c', gap(null, null), null, null],
  ['G[a,c]', gap('child:G:a', 'child:G:c'), 'child:G:c+', 'child:G:a+'],
  ['G(a,b) H(c,d)', gap('header:G', 'header:H'), 'child:H:c', 'child:G:b'],
  ['s G(a,b)', 'child:G:gone', 'child:G:a', 'slide:s'],
  ['a b c', 'slide:gone', 'slide:a', 'slide:c'],
])('in "%s", steps from %j to %s and back to %s', (sketch, key, next, previous) => {
  const { projection, groups } = project(sketch);

  expect(describeTarget(getNextPresentable(key, projection, groups))).toBe(next);
  expect(describeTarget(getPreviousPresentable(key, projection))).toBe(previous);
});

it.each([
  // timeline, Home, End
  ['', null, null],
  ['G[a,b] s H[c,d]', 'header:G+', 'child:H:d+'],
  ['G(a,b) H[c] s', 'child:G:a', 'slide:s'],
])('in "%s", the ends are %s and %s', (sketch, first, last) => {
  const { projection, groups } = project(sketch);

  // Going to the start gives the header of a collapsed group, to be opened, while going to the end
  // gives the hidden child itself.
  expect(describeTarget(targetOf('first', null, projection, groups, {}))).toBe(first);
  expect(describeTarget(targetOf('last', null, projection, groups, {}))).toBe(last);
});

it('wraps at both ends only when asked, and enters no group when that is switched off', () => {
  const { projection, groups } = project('s G[a]');

  // The header is the last row here, so with entering switched off and no wrap there is nowhere
  // left to go.
  expect(getNextPresentable('header:G', projection, groups, { autoExpand: false })).toBeNull();
  expect(getNextPresentable('child:G:a', projection, groups, { wrap: true })?.key).toBe('slide:s');
  // Wrapping backwards lands on the last slide inside the collapsed group, not on its header.
  expect(getPreviousPresentable('slide:s', projection, { wrap: true })?.key).toBe('child:G:a');
});

it('names the coming group only at its border', () => {
  const { projection, groups } = project('s G(a,b) H[c]');
  // Null stands before the first row, so it previews s. Nothing follows the header of H, and its
  // hidden child is not previewed.
  const keys = [null, 'slide:s', 'child:G:a', 'child:G:b', 'header:H'];

  expect(
    keys
      .map((key) => peekNextUnit(key, projection, groups))
      .map((unit) => unit && [unit.item.slideId, unit.group?.id]),
  ).toEqual([['s', undefined], ['a', 'G'], ['b', undefined], ['H', 'H'], null]);
});
