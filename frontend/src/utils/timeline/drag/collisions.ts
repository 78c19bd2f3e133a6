import type { Box } from '@shared/presets/node';
import {
  type CardCell,
  distanceToBox,
  type ItemCell,
  type Point,
  stretchOf,
  type TimelineLayout,
} from '../layout/timelineLayout';
import { miniKey } from '../navigation/keys';
import type { Draggable, DropHit, Droppable } from './dragModel';
import { GRID_BODY_ID, GRID_ROW_KIND, gridEndId, gridInsertId, gridRowId, gridSlideId } from './gridIds';

/** How far outside the timeline the pointer still counts as over it. */
export const COLLISION_EDGE_MARGIN_PX = 16;

/** The top and bottom of a group's row that mean "before it" and "after it". */
const ROW_EDGE_PX = 10;
const CENTER_SHARE = 0.2;

export interface Probe {
  active: Draggable;
  /** In the coordinates of the layout. */
  point: Point;
  /** Nothing for songs, passages and groups, which only ever land between items. */
  canJoinGroup?(groupId: string): boolean;
}

const middleOf = ({ x, width }: Box) => x + width / 2;

function isNearHorizontalCenter(box: Box, x: number): boolean {
  return Math.abs(x - middleOf(box)) <= box.width * CENTER_SHARE;
}

/** What a drop at the point would mean. Whether it is allowed is for the drop rules to say. */
export function detectCollision(layout: TimelineLayout, probe: Probe): DropHit {
  const { axis, items, itemGap } = layout;
  const position = probe.point[axis];
  const item = items.find(({ box }) => position < stretchOf(box, axis).end + itemGap / 2) ?? items.at(-1);

  if (!item) {
    const over = { id: axis === 'x' ? 'timeline-end' : GRID_BODY_ID };
    return { over, place: { type: 'order', index: 0 } };
  }

  const isOwnGroup = probe.active.groupId === item.itemId;
  // What a group can't take lands beside it, as a song does. Only its cover or title says that it refuses.
  const isInside =
    item.groupKind &&
    probe.canJoinGroup &&
    isOverBody(layout, item, probe.point) &&
    (isOverHeader(item, probe.point) || probe.canJoinGroup(item.itemId));
  return isOwnGroup || isInside ? hitInGroup(layout, item, probe) : hitBesideItem(layout, item, probe);
}

function isOverBody({ axis }: TimelineLayout, { box, header = box, cards }: ItemCell, { x, y }: Point) {
  if (axis === 'y') return y > box.y + ROW_EDGE_PX && y < box.y + box.height - ROW_EDGE_PX;

  const isAmongCards = cards.length > 0 && x > middleOf(header) && x < box.x + box.width;
  return isAmongCards || isNearHorizontalCenter(header, x);
}

function isOverHeader({ box, header = box }: ItemCell, point: Point): boolean {
  return distanceToBox(point, header) === 0;
}

function hitBesideItem(layout: TimelineLayout, item: ItemCell, { active, point }: Probe): DropHit {
  const { axis, items, itemGap } = layout;
  const { itemId, box } = item;
  const { start, end } = stretchOf(box, axis);

  // An open group can be wider than the window, so anything past its header means "after".
  const isAfter = axis === 'x' ? point.x > middleOf(item.header ?? box) : point.y > (start + end) / 2;
  const line = isAfter ? end + itemGap / 2 : start - itemGap / 2;
  const place = { type: 'order', index: items.indexOf(item) + Number(isAfter) } as const;

  if (axis === 'x') {
    const over = { id: `timeline:${itemId}`, sourceType: 'timeline' } as const;
    return { over, place, marker: { ...box, x: line, width: 0 } };
  }

  const id =
    active.kind === GRID_ROW_KIND ? gridRowId(itemId) : gridInsertId(itemId, isAfter ? 'after' : 'before');
  return { over: { id }, place, marker: { ...box, y: line, height: 0 } };
}

function hitInGroup(layout: TimelineLayout, item: ItemCell, { active, point }: Probe): DropHit {
  const { itemId: groupId, box, cards } = item;
  const isOnHeader = isOverHeader(item, point) && active.groupId !== groupId;
  const card = isOnHeader ? undefined : nearestCard(cards, point);
  const over = droppableInGroup(layout, item, active, card);
  if (!card) return { over, place: { type: 'group', groupId }, marker: box };

  const isAfter = point.x > middleOf(card.box);
  const x = isAfter ? card.box.x + card.box.width + layout.cardGap / 2 : card.box.x - layout.cardGap / 2;
  const index = cards.indexOf(card) + Number(isAfter);
  return { over, place: { type: 'group', groupId, index }, marker: { ...card.box, x, width: 0 } };
}

/** On the pointer's own line, so that the empty end of a line belongs to its last card. */
function nearestCard(cards: readonly CardCell[], point: Point): CardCell | undefined {
  const offLine = ({ box }: CardCell) => distanceToBox({ x: box.x, y: point.y }, box);
  const distance = ({ box }: CardCell) => distanceToBox(point, box);

  return cards.toSorted((a, b) => offLine(a) - offLine(b) || distance(a) - distance(b))[0];
}

function droppableInGroup(
  { axis }: TimelineLayout,
  { itemId: groupId, groupKind }: ItemCell,
  active: Draggable,
  card: CardCell | undefined,
): Droppable {
  if (axis === 'x')
    return { id: miniKey(groupId, card?.slideId ?? 'end'), sourceType: 'mini-timeline', groupId };
  if (active.sourceType === 'sidebar') return { id: gridRowId(groupId), groupKind };

  return { id: card ? gridSlideId(groupId, card.slideId) : gridEndId(groupId) };
}
