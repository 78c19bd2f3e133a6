/*
 * Decides what a drop would do at the place the pointer hits, and words the hint for it. Before
 * the hit test, canJoinGroup supplies the check that tells it which groups could take the drag;
 * afterwards judgeDrop sorts the hit into unchanged, refused or allowed. It reads the timeline
 * store but changes nothing, so it can run on every frame of a drag.
 */
import type { GroupKind } from '@shared/timeline/group';
import type { TimelineV3 } from '@shared/timeline/timeline';
import type { Drag, DropTarget } from '@/stores/timeline/view/dragStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import type { DropHit, DropPlace } from '@/utils/timeline/drag/dragModel';
import { isSongLyricsSlide } from '@/utils/timeline/drag/dropSlideData';
import { canLooseSlideJoinGroup, validateGridDrop } from '@/utils/timeline/drag/gridDropRules';
import { GRID_ROW_KIND } from '@/utils/timeline/drag/gridIds';
import { groupAcceptsSlideKind } from '@/utils/timeline/groups/groupRules';
import { describeItem } from '@/utils/timeline/itemTexts';

const log = createRendererLogger('CollisionUtils');

const LOG_WINDOW_MS = 5_000;

const GROUP_REFUSALS: Partial<Record<GroupKind, string>> = {
  SONG: 'A song can’t take other slides',
  SERMON: 'A sermon can’t take other slides',
  SCRIPTURE: 'Only verses can join this group',
  MEDIA: 'Only photos and videos can join this group',
};

const timeline = () => useUnifiedStore.getState().timeline;

/** What says whether a group takes the drag. Nothing for what no group takes. */
export function canJoinGroup({ active, ids, slide }: Drag): ((groupId: string) => boolean) | undefined {
  // Whole groups and song lyrics from the library stay outside groups. From the timeline, a row
  // held by its header doesn't qualify, nor does a selection that includes anything but slides.
  const isForGroups = slide
    ? slide.type !== 'GROUP' && !isSongLyricsSlide(slide)
    : active.kind !== GRID_ROW_KIND && ids.every((id) => timeline().slides.has(id));
  if (!isForGroups) return undefined;

  // The groups are read when the check is called, not when it is made.
  return (groupId) =>
    slide
      ? groupAcceptsSlideKind(timeline().groups.get(groupId)?.kind, active.slideType)
      : ids.every((id) => canLooseSlideJoinGroup(id, groupId, timeline()));
}

/**
 * Unchanged is tested before refused, so putting an item back where it lies never shows a refusal.
 * Only an allowed target carries a marker.
 */
export function judgeDrop(drag: Drag, hit: DropHit): DropTarget {
  const { place, marker } = hit;
  if (changesNothing(drag, place, timeline())) return { place, verdict: 'unchanged', hint: '' };
  if (!isAllowed(drag, hit)) return { place, verdict: 'refused', hint: refusalOf(drag, place) };

  return { place, marker, verdict: 'allowed', hint: hintOf(drag, place) };
}

function changesNothing({ active, ids }: Drag, place: DropPlace, { timelineOrder, groups }: TimelineV3) {
  // A group place without an index means its end, and is always treated as a change.
  if (place.type === 'remove' || place.index === undefined) return false;

  const list = place.type === 'order' ? timelineOrder : (groups.get(place.groupId)?.childIds ?? []);
  // A library card has no ids, so its own id is looked up; if that isn't in the list, the result
  // is -1 and the drop counts as a change.
  const first = list.indexOf(ids[0] ?? active.id);
  const isUnbroken = first >= 0 && ids.every((id, offset) => list[first + offset] === id);
  // Indexes count the gaps before anything is removed. For a+b at the head of the order, first is
  // 0 and the gaps 0, 1 and 2 all leave them in place, while 3 moves them. A selection with
  // something in between, such as a+c, never gets this far.
  return isUnbroken && place.index >= first && place.index <= first + ids.length;
}

function isAllowed({ active, ids }: Drag, { over, place }: DropHit): boolean {
  // The grid's rules answer first; where they return null or undefined, the store's own validation
  // decides.
  const { valid, reason } =
    validateGridDrop(active, over, timeline()) ??
    timeline().validateDrag({
      activeId: active.kind ? `timeline:${active.recordId}` : active.id,
      activeSourceType: active.sourceType,
      activeGroupId: active.groupId,
      activeItemKind: active.slideType,
      overId: over.id,
      overSourceType: over.sourceType,
      overGroupId: over.groupId,
    });
  // Throttled by reason, because a drag resting on a forbidden place is judged again on each
  // frame.
  if (!valid) log.throttle(`${reason}`, LOG_WINDOW_MS, 'debug', `🚫 Collision filtered: ${reason}`);
  if (!valid || place.type !== 'group' || active.sourceType !== 'timeline') return valid;

  // A selection joins a group whole or not at all.
  return ids.every((id) => canLooseSlideJoinGroup(id, place.groupId, timeline()));
}

function refusalOf({ active }: Drag, place: DropPlace): string {
  // Comes first, because for a slide already in a group the kind of the target doesn't matter.
  if (active.groupId) return 'A slide stays inside its group';

  const kind = place.type === 'group' ? timeline().groups.get(place.groupId)?.kind : undefined;
  // Kinds without an entry, such as MIXED, and places outside a group get the general wording.
  return (kind && GROUP_REFUSALS[kind]) ?? 'That group cannot take this slide';
}

function hintOf({ active }: Drag, place: DropPlace): string {
  if (place.type === 'remove') return 'Remove from the service';
  // Reordering within its own group needs no hint, so it stays empty.
  if (place.type === 'group') return active.groupId ? '' : `Add to ${titleOf(place.groupId)}`;

  // At index 0 this reads position -1, which is undefined and gives 'At the start'. In the order
  // a, b, c, index 2 gives the title of b.
  const previousId = timeline().timelineOrder[place.index - 1];
  return previousId ? `After ${titleOf(previousId)}` : 'At the start';
}

function titleOf(itemId: string): string {
  const { slides, groups } = timeline();
  // An id in neither map yields an empty title instead of an error.
  const item = groups.get(itemId) ?? slides.get(itemId);
  return item ? describeItem(item, slides).title : '';
}
