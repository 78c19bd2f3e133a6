/*
 * Judges whether a dragged item may land on a target, from the ids and source types of both and
 * the service's records. checkDrag settles placeholders and locked groups first, then passes the
 * drag on by where it began: inside a group, on the timeline or in the library. For the last two,
 * a target inside a group is recognised by parsing its id, and the group's kind then decides.
 */
import type { GroupKind } from '@shared/timeline/group';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { type ChildType, childTypeOfSlideKind } from './groups/groupKinds';
import { groupAcceptsSlideKind } from './groups/groupRules';
import { parseMiniKey } from './navigation/keys';

type Records = Pick<TimelineV3, 'slides' | 'groups'>;

export interface DragDescription {
  activeId: string | number;
  /** "timeline", "mini-timeline", "sidebar" or "sidebar-placeholder". */
  activeSourceType?: string;
  activeGroupId?: string;
  activeItemKind?: string;
  overId: string | number;
  /** As the active type, or "delete-zone". */
  overSourceType?: string;
  overGroupId?: string;
}

export interface DragCheck {
  valid: boolean;
  /** For the log only. */
  reason?: string;
}

/**
 * Names the one child type that a group of this kind takes from the timeline. A kind without an
 * entry isn't restricted by this table.
 */
const CHILD_TYPE_TAKEN: Partial<Record<GroupKind, ChildType>> = {
  SCRIPTURE: 'VERSE',
  MEDIA: 'Media',
  SERMON: 'TEXT',
};

const allow = (reason: string): DragCheck => ({ valid: true, reason });
const refuse = (reason: string): DragCheck => ({ valid: false, reason });

const isTimelineItself = (overId: string | number) => overId === 'timeline' || overId === 'timeline-end';

/** Asked for every candidate target while the pointer moves, so it only reads. */
export function checkDrag(drag: DragDescription, records: Records): DragCheck {
  if ([drag.activeSourceType, drag.overSourceType].includes('sidebar-placeholder')) return { valid: true };

  const ownGroup = records.groups.get(drag.activeGroupId ?? '');
  // Concerns the group that the dragged slide comes from. It runs before the switch, so a child of
  // a locked group can't even be reordered within it.
  if (ownGroup?.isLocked) return refuse(`Group "${ownGroup.title || 'Untitled'}" is locked`);

  switch (drag.activeSourceType) {
    case 'mini-timeline':
      return checkChildDrag(drag);
    case 'timeline':
      return checkCardDrag(drag, records);
    case 'sidebar':
      return checkLibraryDrag(drag, records);
    default:
      return refuse(`Unknown source type ${drag.activeSourceType} for item ${drag.activeId}`);
  }
}

function checkChildDrag({
  activeId,
  activeGroupId,
  overId,
  overSourceType,
  overGroupId,
}: DragDescription): DragCheck {
  const subject = `Mini-timeline slide ${activeId}`;
  if (overSourceType === 'timeline') return refuse(`${subject} blocked from main timeline`);
  if (overSourceType !== 'mini-timeline') {
    return refuse(
      `${subject} blocked from ${isTimelineItself(overId) ? overId : `unknown target ${overId}`}`,
    );
  }

  // A child may only change places among its siblings: one from `g1` over a child of `g2` is
  // refused.
  return overGroupId === activeGroupId
    ? allow(`${subject} allowed within group ${activeGroupId}`)
    : refuse(`${subject} blocked from group ${overGroupId} (belongs to ${activeGroupId})`);
}

function checkCardDrag({ activeId, overId, overSourceType }: DragDescription, records: Records): DragCheck {
  const subject = `Timeline item ${activeId}`;
  const child = parseMiniKey(String(overId));

  // The target's id is parsed before its source type is looked at, since the next line refuses
  // whatever else lies in a group's strip. The prefix comes off because the records are keyed by
  // the bare id: `timeline:s1` is looked up as `s1`.
  if (child) return checkCardIntoGroup(String(activeId).replace(/^timeline:/, ''), child.groupId, records);
  if (overSourceType === 'mini-timeline') return refuse(`${subject} blocked from mini-timeline`);
  if (overSourceType === 'timeline' || isTimelineItself(overId))
    return allow(`${subject} allowed in timeline`);
  // Either the source type or the id may name the delete zone.
  if ([overSourceType, overId].includes('delete-zone')) return allow(`${subject} allowed to delete zone`);
  return refuse(`${subject} blocked from unknown target ${overId}`);
}

function checkCardIntoGroup(slideId: string, groupId: string, { slides, groups }: Records): DragCheck {
  const slide = slides.get(slideId);
  const group = groups.get(groupId);
  if (!slide || !group) return refuse('Missing slide or group data');
  if (group.kind === 'SONG') return refuse('Song groups cannot accept timeline drops');
  if (group.kind === 'MIXED') return allow('Timeline item accepted by MIXED group');

  const type = childTypeOfSlideKind(slide.kind);
  // A kind missing from the table falls back to the slide's own type, which equals itself and
  // passes. In a SCRIPTURE group, only slides whose type is `VERSE` pass.
  return (CHILD_TYPE_TAKEN[group.kind] ?? type) === type
    ? allow(`Type ${type} accepted by ${group.kind} group`)
    : refuse(`Type ${type} not allowed in ${group.kind} group`);
}

function checkLibraryDrag(
  { activeId, activeItemKind, overId, overSourceType }: DragDescription,
  { groups }: Records,
): DragCheck {
  const subject = `Sidebar item ${activeId}`;
  // Tested before the id is parsed, so a target that reports itself as `timeline` is allowed
  // whatever its id.
  if (overSourceType === 'timeline' || isTimelineItself(overId))
    return allow(`${subject} allowed to timeline`);

  const child = parseMiniKey(String(overId));
  if (child) {
    // Unlike a card from the timeline, a library item is judged by groupAcceptsSlideKind, with the
    // kind that the drag itself carries, as it has no slide record to look up.
    const kind = groups.get(child.groupId)?.kind;
    return groupAcceptsSlideKind(kind, activeItemKind)
      ? allow(`${subject} allowed to group child for precise insertion`)
      : refuse(`${subject} blocked from locked ${kind} group`);
  }

  if (overSourceType === 'mini-timeline') return refuse(`${subject} blocked from mini-timeline container`);
  if (String(overId).startsWith('group-drop:')) return allow(`${subject} allowed to group drop zone`);
  return refuse(`${subject} blocked from unknown target ${overId}`);
}
