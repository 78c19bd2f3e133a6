import type { Box } from '@shared/presets/node';
import { type ItemCell, type Stretch, stretchOf, type TimelineLayout } from './timelineLayout';

/** After so long without a touch, nobody is working elsewhere in the service. */
const LEFT_ALONE_MS = 30_000;
/** A pointer that has just moved may be on its way to a card. */
const POINTER_REST_MS = 2_000;

interface Step {
  isOperators: boolean;
  isLoops: boolean;
  /** Whether the slide before it is in view. */
  wasInSight: boolean;
  /** A name is being typed, a menu is open or a card is dragged. */
  isHandBusy: boolean;
  sinceTouchMs: number;
  sincePointerMs: number;
}

/** Whether the view goes along with a step, stays where the operator looks, or waits with its answer. */
export function followingOf(step: Step): 'follow' | 'stay' | 'wait' {
  if (step.isHandBusy) return 'wait';
  if (step.isOperators) return 'follow';
  if (!step.wasInSight && (step.isLoops || step.sinceTouchMs < LEFT_ALONE_MS)) return 'stay';
  return step.sincePointerMs < POINTER_REST_MS ? 'wait' : 'follow';
}

/**
 * How far what is in view has moved because something before it has opened, closed, come or gone. What is put in at the
 * view's own edge, as by a drop, moves nothing: it should be seen.
 */
export function shiftOfView(before: TimelineLayout, after: TimelineLayout, view: Stretch): number {
  const { axis } = before;
  const startOf = ({ box }: { box: Box }) => stretchOf(box, axis).start;
  const isInView = ({ box }: { box: Box }) => stretchOf(box, axis).end > view.start;
  const item = before.items.find(isInView);
  if (!item || after.axis !== axis) return 0;

  const ids = (cells: readonly ItemCell[]) => cells.map(({ itemId }) => itemId);
  const moved = sameAfter(item.itemId, ids(before.items), ids(after.items));
  const itemAfter = moved === undefined ? undefined : after.items[moved];
  if (!itemAfter) return 0;

  // A group that begins before the view can have changed within.
  const card = startOf(item) < view.start ? item.cards.find(isInView) : undefined;
  const slideIds = (cell: ItemCell) => cell.cards.map(({ slideId }) => slideId);
  const movedCard = card && sameAfter(card.slideId, slideIds(item), slideIds(itemAfter));
  const cardAfter = movedCard === undefined ? undefined : itemAfter.cards[movedCard];

  return card && cardAfter ? startOf(cardAfter) - startOf(card) : startOf(itemAfter) - startOf(item);
}

/** Where an entry of a list stands in its new order, if it still follows the same one. */
function sameAfter(id: string, before: readonly string[], after: readonly string[]): number | undefined {
  const index = after.indexOf(id);
  const previous = before.slice(0, before.indexOf(id)).findLast((each) => after.includes(each));
  return index >= 0 && after[index - 1] === previous ? index : undefined;
}
