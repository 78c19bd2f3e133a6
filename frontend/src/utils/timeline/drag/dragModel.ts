import type { Box } from '@shared/presets/node';
import type { GroupKind } from '@shared/timeline/group';
import { miniKey } from '../navigation/keys';
import { GRID_ROW_KIND, GRID_SLIDE_KIND, gridRowId, gridSlideId } from './gridIds';

export const DELETE_ZONE_ID = 'delete-zone';

/** What is in hand, in the terms of the drop rules. */
export interface Draggable {
  id: string;
  /** "sidebar" from the library, "timeline" for a top-level item, "mini-timeline" for a group's child. */
  sourceType: 'sidebar' | 'timeline' | 'mini-timeline';
  /** Set in the grid, which has rules of its own. */
  kind?: typeof GRID_SLIDE_KIND | typeof GRID_ROW_KIND;
  /** The slide or group of the service; a library item has none. */
  recordId?: string;
  groupId?: string;
  slideType?: string;
}

/** What lies under the pointer, in the terms of the drop rules. */
export interface Droppable {
  id: string;
  sourceType?: 'timeline' | 'mini-timeline';
  groupId?: string;
  groupKind?: GroupKind;
}

/** An index names the entry that the drop goes before; a group without one takes it at its end. */
export type DropPlace =
  { type: 'order'; index: number } | { type: 'group'; groupId: string; index?: number } | { type: 'remove' };

export interface DropHit {
  over: Droppable;
  place: DropPlace;
  /** A line between two cards or items, or the box of the group that would take the drop. */
  marker?: Box;
}

/** The draggable of a card, or of the header when no slide is named. */
export function draggableOf(isGrid: boolean, itemId: string, slideId?: string): Draggable {
  const isChild = slideId !== undefined && slideId !== itemId;
  const inStrip: Draggable = isChild
    ? { id: miniKey(itemId, slideId), sourceType: 'mini-timeline', recordId: slideId, groupId: itemId }
    : { id: `timeline:${itemId}`, sourceType: 'timeline', recordId: itemId };
  if (!isGrid) return inStrip;

  return slideId
    ? { ...inStrip, id: gridSlideId(itemId, slideId), kind: GRID_SLIDE_KIND }
    : { ...inStrip, id: gridRowId(itemId), kind: GRID_ROW_KIND };
}
