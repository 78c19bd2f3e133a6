/*
 * Checks when the view follows a step, and how far it shifts when the layout changes. The first
 * table overrides a base step case by case. The second lays out two sketches of a service, places
 * a view on a chosen cell of the first and compares the shift in pixels.
 */
import { resolveTopLevelItems } from '@shared/timeline/queries';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, it } from 'vitest';
import { followingOf, shiftOfView } from './following';
import { stripLayout } from './stripLayout';

const FAR_OFF = { wasInSight: false, isLoops: false, isHandBusy: false };
/**
 * Beyond both limits in following.ts, 30 seconds for a touch and 2 for the pointer. READING passes
 * only the pointer's, and POINTING neither.
 */
const AT_REST = { sinceTouchMs: 40_000, sincePointerMs: 40_000 };
const READING = { sinceTouchMs: 10_000, sincePointerMs: 10_000 };
const POINTING = { sinceTouchMs: 100, sincePointerMs: 100 };

it.each([
  ['follow', 'the operator’s own step', { isOperators: true, ...POINTING }],
  [
    'wait',
    'the operator’s own step while a name is typed',
    { isOperators: true, isHandBusy: true, ...AT_REST },
  ],
  ['follow', 'a clicker, with the slide before in sight', { wasInSight: true, ...READING }],
  ['wait', 'a clicker, with the pointer on its way', { wasInSight: true, ...POINTING }],
  ['stay', 'a clicker, with the operator elsewhere', READING],
  ['follow', 'a clicker, with nobody at the panel', AT_REST],
  ['stay', 'a loop, with nobody at the panel', { isLoops: true, ...AT_REST }],
])('the view answers "%s" to %s', (expected, _, step) => {
  // The row is spread last, so it overrides the base values.
  expect(followingOf({ isOperators: false, ...FAR_OFF, ...step })).toBe(expected);
});

const layoutOf = (sketch: string) => {
  const { timelineOrder, slides, groups } = timelineOf(sketch);
  // Cards of 90 by 100 give the pitches in the table: 90 + 16 = 106 for a loose slide and 90 + 10
  // = 100 for a card, so opening two cards shifts by 200.
  return stripLayout(resolveTopLevelItems(timelineOrder, slides, groups), { width: 90, height: 100 });
};

/** In the strip above, a slide takes 106 pixels with its gap, and a card of a group 100. */
it.each([
  ['a group before the view opens', 'G[x,y] a b c', 'G(x,y) a b c', 'a', 200],
  ['a slide before the view is removed', 'a b c d', 'a c d', 'c', -106],
  ['a slide is dropped at the edge of the view', 'a b c d', 'a b d c', 'c', 0],
  ['the first slide in view is taken away', 'a b c d', 'a c d b', 'b', 0],
  ['a group in view opens', 'a G[x,y] b', 'a G(x,y) b', 'G', 0],
  ['a card before the view goes from its group', 'G(x,y,z) a', 'G(y,z) a', 'z', -100],
  ['the whole service is replaced', 'a b', 'x y z', 'b', 0],
])('when %s, the view moves along with what it shows', (_, before, after, first, shift) => {
  const layout = layoutOf(before);
  // Items and their cards go into one list, so a row can name a group, a loose slide or a card.
  const cells = layout.items.flatMap(({ itemId, box, cards }) => [
    { id: itemId, box },
    ...cards.map(({ slideId, box }) => ({ id: slideId, box })),
  ]);
  const start = cells.findLast(({ id }) => id === first)?.box.x ?? Number.NaN;

  // The view starts two pixels inside the chosen cell, which makes that cell the first one in
  // sight and the cell before it out of view.
  expect(shiftOfView(layout, layoutOf(after), { start: start + 2, end: start + 300 })).toBe(shift);
});
