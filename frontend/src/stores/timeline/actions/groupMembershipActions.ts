/*
 * Forms and dissolves groups, and puts slides into them or reorders them there. A top-level entry
 * has its id in `timelineOrder`, a child has it in its group's `childIds`, so operations that move
 * a slide between the two commit records and order together. `recordsWith` prepares the records
 * for those that keep or create a group. The flag for new groups is separate and goes through
 * `patch`, not `commit`.
 */
import type { GroupV3 } from '@shared/timeline/group';
import { slidesOf } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import {
  draftRecords,
  insertedAt,
  movedWithin,
  putGroup,
  putSlides,
  standingAlone,
} from '@/utils/timeline/edits';
import { defaultGroupTitle } from '@/utils/timeline/groups/defaultGroupTitle';
import { newGroup } from '@/utils/timeline/groups/groupRecords';
import { groupKindForSlides, slidesCanFormGroup } from '@/utils/timeline/groups/groupRules';
import { admitSlide, areAdmissible } from '../admission';
import { mergeWithCachedPreset, selfHeal } from '../presetMerge';
import { log, type TimelineContext } from '../timelineContext';
import { reportGroupCreated } from './insertActions';

export interface GroupMembershipActions {
  /** Groups top-level slides, in the given order, where the earliest of them stood. */
  createGroup(slideIds: readonly string[], index: number, customTitle?: string): void;
  ungroup(groupId: string): void;
  markGroupAsNew(groupId: string): void;
  clearGroupNewFlag(groupId: string): void;
  isGroupNew(groupId: string): boolean;
  /** `toIndex` counts places in the list without the moved child. */
  reorderGroupChildren(groupId: string, fromIndex: number, toIndex: number): void;
  /** The slide keeps its id. True when it is in the group afterwards. */
  insertSlideIntoGroup(groupId: string, slide: SlideV3, index?: number): boolean;
  /** Takes a top-level slide into a group. */
  moveSlideIntoGroup(slideId: string, groupId: string, index?: number): void;
}

export function createGroupMembershipActions(context: TimelineContext): GroupMembershipActions {
  const { current, patch, commit, isBlocked, findGroup } = context;

  // Works on a draft of the current records and leaves committing to the caller. `added` is for
  // slides that the timeline does not hold yet; children that are there already need only be named
  // in `childIds`.
  function recordsWith(group: GroupV3, childIds: string[], added: SlideV3[] = []) {
    const draft = draftRecords(current());
    putSlides(draft, added);
    putGroup(draft, group, childIds);
    return draft;
  }

  const markGroupAsNew = (groupId: string) =>
    patch(({ newlyCreatedGroupIds }) => ({
      newlyCreatedGroupIds: new Set(newlyCreatedGroupIds).add(groupId),
    }));

  return {
    createGroup(slideIds, index, customTitle) {
      const { slides, timelineOrder } = current();
      // The set removes repeated ids but keeps the order in which they were first given, and that
      // becomes the order of the children.
      const children = slidesOf([...new Set(slideIds)], slides);
      const kind = groupKindForSlides(children);
      if (!kind || !slidesCanFormGroup(children)) {
        log.warn(`[groupLifecycle] buildNewGroup: ${whyNoGroup(slideIds, children)}`);
        return;
      }

      const childIds = children.map((child) => child.id);
      const group = newGroup(kind, customTitle || defaultGroupTitle(children, kind), { customTitle });
      // No chosen slide stands before the earliest one, so its place is also right in `others`.
      // Grouping d and b in a, b, c, d finds 1, and a, c becomes a, group, c. `index` counts only
      // when none of them is in the order.
      const earliest = timelineOrder.findIndex((id) => childIds.includes(id));
      const others = timelineOrder.filter((id) => !childIds.includes(id));
      commit({
        ...recordsWith(group, childIds),
        timelineOrder: insertedAt(others, earliest < 0 ? index : earliest, group.id),
      });

      // The header must be on screen before it can show that it is new.
      setTimeout(markGroupAsNew, 0, group.id);
      reportGroupCreated(kind, childIds.length);
    },

    ungroup(groupId) {
      const group = current().groups.get(groupId);
      if (!group?.childIds.length) {
        log.warn(`[groupLifecycle] buildUngroupResult: Group "${groupId}" not found or cannot be ungrouped`);
        return;
      }

      // The children are rewritten as slides that stand alone in the same draft that loses the
      // group, so no committed state has children of a deleted group.
      const draft = draftRecords(current());
      draft.groups.delete(groupId);
      putSlides(
        draft,
        slidesOf(group.childIds, draft.slides).map((child) => released(child, group)),
      );
      // The children take the group's place in their own order: a, group, b with children x and y
      // becomes a, x, y, b.
      commit({
        ...draft,
        timelineOrder: current().timelineOrder.flatMap((id) => (id === groupId ? group.childIds : id)),
      });
    },

    markGroupAsNew,
    isGroupNew: (groupId) => current().newlyCreatedGroupIds.has(groupId),

    clearGroupNewFlag: (groupId) =>
      patch(({ newlyCreatedGroupIds }) => {
        const remaining = new Set(newlyCreatedGroupIds);
        // `delete` answers false for a group that was not flagged, and then no new set is stored.
        return remaining.delete(groupId) ? { newlyCreatedGroupIds: remaining } : null;
      }),

    reorderGroupChildren(groupId, fromIndex, toIndex) {
      const action = '[groupChildOps] buildReorderChildrenResult';
      const group = findGroup(groupId, action);
      if (!group) return;

      // `childIds` is missing when the move is invalid. An empty group is reported first, since no
      // index could be valid there.
      const childIds = movedWithin(group.childIds, fromIndex, toIndex);
      if (group.childIds.length === 0) log.error(`${action}: Group has no children`);
      else if (!childIds) log.error(`${action}: Invalid indices`, { fromIndex, toIndex });
      else if (fromIndex !== toIndex) commit(recordsWith(group, childIds));
    },

    insertSlideIntoGroup(groupId, slide, index = Infinity) {
      const action = 'insertSlideIntoGroup';
      const group = findGroup(groupId, action);
      // Comes before the refusals, so repeating an insert succeeds even while edits are blocked.
      // The slide that is held already stays as it is.
      if (group?.childIds.includes(slide.id)) return true;
      if (!group || isBlocked(action) || !areAdmissible([slide], action)) return false;
      // Slides and groups share `timelineOrder`, where an id alone names the entry, so the new id
      // must be free in both maps.
      if (current().slides.has(slide.id) || current().groups.has(slide.id)) {
        log.error(`${action} refused: the id "${slide.id}" is in use`);
        return false;
      }

      // The parent is set before admission, which gets the slide as a child of this group.
      const child = mergeWithCachedPreset(admitSlide({ ...slide, parentId: groupId }, group));
      commit(recordsWith(group, insertedAt(group.childIds, index, child.id), [child]));
      selfHeal(context, [child]);
      return true;
    },

    moveSlideIntoGroup(slideId, groupId, index = Infinity) {
      const { slides, timelineOrder } = current();
      const group = findGroup(groupId, 'moveSlideIntoGroup');
      // A child of a group is not in `timelineOrder`, so it is turned away here and cannot end up
      // listed in two groups.
      if (!group || !slides.has(slideId) || !timelineOrder.includes(slideId)) return;

      commit({
        ...recordsWith(group, insertedAt(group.childIds, index, slideId)),
        timelineOrder: timelineOrder.filter((id) => id !== slideId),
      });
    },
  };
}

/**
 * Only words the log line. Ids that match no slide give "No valid slides found"; slides that were
 * found but may not form a group give "Validation failed".
 */
function whyNoGroup(slideIds: readonly string[], found: readonly SlideV3[]): string {
  if (slideIds.length === 0) return 'No slides selected';
  return found.length === 0 ? 'No valid slides found' : 'Validation failed';
}

/** A slide of a library deck keeps its link to the deck when its group goes. */
function released(child: SlideV3, { sourceDeckId }: GroupV3): SlideV3 {
  // The deck's id is kept on the group, which `ungroup` deletes, so it is copied to the slide's
  // metadata. Without a `sectionId` on the slide or a deck on the group, nothing is added.
  const slide = standingAlone(child);
  return sourceDeckId && slide.metadata?.sectionId
    ? { ...slide, metadata: { ...slide.metadata, sourceDeckId } }
    : slide;
}
