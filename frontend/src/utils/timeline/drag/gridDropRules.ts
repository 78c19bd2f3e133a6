/*
 * Decides which drops the grid layout allows. The kind of the dragged thing picks the rule: slide
 * cards, list rows and library items each have their own targets, read out of the target's id. A
 * loose slide that would join a group is put to checkDrag as if it were a card in the strip.
 */
import type { TimelineV3 } from '@shared/timeline/timeline';
import { checkDrag, type DragCheck } from '../dragValidation';
import { groupAcceptsSlideKind } from '../groups/groupRules';
import { miniKey } from '../navigation/keys';
import { DELETE_ZONE_ID, type Draggable, type Droppable } from './dragModel';
import {
  GRID_BODY_ID,
  GRID_LIST_END_ID,
  GRID_ROW_KIND,
  GRID_SLIDE_KIND,
  isGridDroppableId,
  isGridInsertId,
  parseGridEndId,
  parseGridRowId,
  parseGridSlideId,
} from './gridIds';

const validIf = (valid: boolean, reason: string): DragCheck => (valid ? { valid } : { valid, reason });

/** Asks the strip's rule about the same move, so that both layouts agree. */
export function canLooseSlideJoinGroup(slideId: string, groupId: string, timeline: TimelineV3): boolean {
  const slide = timeline.slides.get(slideId);
  const group = timeline.groups.get(groupId);
  // A slide with a parent already belongs to a group, so it isn't loose and stops here.
  if (!slide || !group || slide.parentId || !groupAcceptsSlideKind(group.kind, slide.kind)) return false;

  // Poses as a drop on the group's first child. An empty group has none, so the slide's own id
  // fills the key; the check reads only the group's id from it.
  const move = {
    activeId: `timeline:${slideId}`,
    activeSourceType: 'timeline',
    activeItemKind: slide.kind,
    overId: miniKey(groupId, group.childIds[0] ?? slideId),
    overSourceType: 'mini-timeline',
    overGroupId: groupId,
  };
  return checkDrag(move, timeline).valid;
}

/** Nothing when the drop is no matter of the grid. */
export function validateGridDrop(
  active: Draggable,
  over: Droppable,
  timeline: TimelineV3,
): DragCheck | undefined {
  // Comes before the checks by kind, which would refuse the delete zone for grid cards and rows.
  if (over.id === DELETE_ZONE_ID) return undefined;

  const isOverRow = parseGridRowId(over.id) !== null;
  if (active.kind === GRID_SLIDE_KIND) return checkSlideCard(active.id, over.id, timeline);
  if (active.kind === GRID_ROW_KIND) return validIf(isOverRow, 'List rows only land on list rows');
  if (!isGridDroppableId(over.id)) return undefined;

  if (active.sourceType !== 'sidebar')
    return validIf(false, 'Only browser items drop on the Grid view list or between items');
  if (isOverRow) {
    // A row whose target names no group kind takes nothing.
    const isTaken = over.groupKind !== undefined && groupAcceptsSlideKind(over.groupKind, active.slideType);
    return validIf(isTaken, 'This item cannot be added to that row');
  }
  return validIf(
    over.id === GRID_LIST_END_ID || over.id === GRID_BODY_ID || isGridInsertId(over.id),
    'Browser items land between grid items, on a list row or the list end',
  );
}

function checkSlideCard(activeId: string, overId: string, timeline: TimelineV3): DragCheck {
  const card = parseGridSlideId(activeId);
  const target = parseGridSlideId(overId);
  // Covers reordering within a group, and a loose slide held over its own card.
  if (card && card.itemId === target?.itemId) return { valid: true };

  // Equal ids mark a loose slide, as in `grid-slide:s1:s1`.
  if (card && card.itemId === card.slideId) {
    if (isGridInsertId(overId)) return { valid: true };

    // The target may be another loose slide; its id then names no group, and the check below
    // refuses it.
    const groupId = target?.itemId ?? parseGridEndId(overId);
    if (!groupId) return validIf(false, 'A loose slide lands on the cards of a group');
    return validIf(
      canLooseSlideJoinGroup(card.slideId, groupId, timeline),
      'That group cannot take this slide',
    );
  }
  return validIf(
    false,
    card && target ? 'Slides stay inside their own item' : 'Slide cards only land on slide cards',
  );
}
