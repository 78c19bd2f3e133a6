import type { Box } from '@shared/presets/node';
import type { GroupKind } from '@shared/timeline/group';
import { isGroup, type TimelineItem } from '@shared/timeline/queries';
import { type ItemSummary, itemKindLabel } from '../itemTexts';

export type Axis = 'x' | 'y';

export interface Point {
  x: number;
  y: number;
}

export interface CardCell {
  slideId: string;
  box: Box;
}

/** Where one top-level item lies. Every box is in pixels from the start of the scrolled content. */
export interface ItemCell {
  itemId: string;
  kind: ItemSummary['kind'];
  groupKind?: GroupKind;
  box: Box;
  /** A loose slide has none in the strip. */
  header?: Box;
  cards: CardCell[];
  /** The cards of a closing group, which fade where they stood and take no more room. */
  leavingCards?: CardCell[];
}

/** Drawing, scrolling and dropping all work from this, so none of them depends on what is mounted. */
export interface TimelineLayout {
  /** The strip runs along x, the grid along y. */
  axis: Axis;
  length: number;
  itemGap: number;
  cardGap: number;
  items: ItemCell[];
}

export interface Stretch {
  start: number;
  end: number;
}

export function identityOf(item: TimelineItem): Pick<ItemCell, 'itemId' | 'kind' | 'groupKind'> {
  return {
    itemId: item.id,
    kind: itemKindLabel(item).kind,
    groupKind: isGroup(item) ? item.kind : undefined,
  };
}

export function stretchOf({ x, y, width, height }: Box, axis: Axis): Stretch {
  return axis === 'x' ? { start: x, end: x + width } : { start: y, end: y + height };
}

export function overlaps(a: Stretch, b: Stretch): boolean {
  return a.start < b.end && b.start < a.end;
}

/** Zero inside the box. */
export function distanceToBox(point: Point, { x, y, width, height }: Box): number {
  return Math.hypot(
    Math.max(x - point.x, 0, point.x - x - width),
    Math.max(y - point.y, 0, point.y - y - height),
  );
}

/** The card of a slide, else the header of the item, which also stands for the slides it hides. */
export function findBox({ items }: TimelineLayout, itemId: string, slideId?: string): Box | undefined {
  const item = items.find((cell) => cell.itemId === itemId);
  return item?.cards.find((card) => card.slideId === slideId)?.box ?? item?.header ?? item?.box;
}

/** The least scrolling that shows `wanted`, and as much of the `lookAhead` after it as fits. */
export function offsetToReveal(wanted: Stretch, view: Stretch, margin: number, lookAhead: number): number {
  const viewLength = view.end - view.start;
  const showingEnd = Math.max(view.start, wanted.end + lookAhead + margin - viewLength);

  return Math.max(0, Math.min(showingEnd, wanted.start - margin));
}
