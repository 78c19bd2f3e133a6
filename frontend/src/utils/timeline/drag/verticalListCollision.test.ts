/*
 * Checks when a dragged row counts as having reached its neighbour, in a list of three equal rows.
 * The threshold is 0.55 of 40 pixels, or 22, so travels of 21 and 23 fall on either side of it.
 */
import type { DroppableContainer } from '@dnd-kit/core';
import { expect, it } from 'vitest';
import { verticalListCollisionDetection } from './verticalListCollision';

const ROWS = ['a', 'b', 'c'];

const rowAt = (top: number) => new DOMRect(0, top, 200, 40);

function containerOf(id: string): DroppableContainer {
  const unset = { current: null };
  return { id, key: id, disabled: false, data: { current: undefined }, node: unset, rect: unset };
}

it.each([
  [21, 'b'],
  [23, 'c'],
  [-21, 'b'],
  [-23, 'a'],
])('the middle row of 40 pixels, moved by %i, is over %s', (travel, expected) => {
  const collisionRect = rowAt(40 + travel);
  // The initial place stays at 40 while the translated one moves, which is how the detection tells
  // up from down.
  const rect = { current: { initial: rowAt(40), translated: collisionRect } };

  const [hit] = verticalListCollisionDetection({
    active: { id: 'b', data: { current: undefined }, rect },
    collisionRect,
    droppableContainers: ROWS.map(containerOf),
    droppableRects: new Map(ROWS.map((id, index) => [id, rowAt(index * 40)])),
    pointerCoordinates: null,
  });
  expect(hit?.id).toBe(expected);
});
