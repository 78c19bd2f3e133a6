/*
 * Turns the operator's selection into edits of the timeline: selecting ranges, deleting,
 * duplicating, grouping and ungrouping. The duplicating, grouping and ungrouping actions take the
 * current selection unless ids are passed, and commit pending history before they change anything,
 * so that earlier edits don't merge with theirs. Store snapshots are read at the start of an
 * action, so whatever an edit has changed must be read anew.
 */
import { type Groups, slidesOf } from '@shared/timeline/queries';
import { notifyInfo } from '@/stores/notifications/notify';
import { commitPendingTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { selectIsOnlyShown } from '@/stores/workspace/selectionSlice';
import { isMacPlatform } from '@/utils/platform';
import { canGroupItems, isNonEmptyGroup } from '@/utils/timeline/groups/groupRules';
import { removeTimelineItemsWithUndo } from '../removeWithUndo';
import { warnIfLargeGroup } from '../warnIfLargeGroup';
import { duplicateTimelineItems } from './duplicateTimelineItems';

const RENAME_PROMPT_MS = 8_000;

const state = useUnifiedStore.getState;
const selectedIds = () => state().selection.getSelectedIds();

/** The top-level items among them, in service order whatever order they were clicked in. */
export function topLevelAmong(ids: readonly string[]): string[] {
  // Slides inside groups drop out here, because the timeline order lists groups and loose slides
  // but not the children of groups.
  return state().timeline.timelineOrder.filter((id) => ids.includes(id));
}

/** Songs are never ungrouped. */
export function ungroupableAmong(ids: readonly string[], groups: Groups): string[] {
  return ids.filter((id) => isNonEmptyGroup(groups.get(id)) && groups.get(id)?.kind !== 'SONG');
}

export function selectAll(): void {
  // Selects whole groups, not the slides in them.
  state().selection.selectMultiple(state().timeline.timelineOrder);
}

/** Selects from the anchor to `id`: slides when both lie in one group, else whole items. */
export function selectRangeTo(id: string): void {
  const { selection, timeline } = state();
  const { timelineOrder, slides, groups } = timeline;
  // A selection that only follows the show is no anchor of the operator's, so the range then
  // starts and ends at `id`. The same goes when there is no anchor.
  const anchorId = (selectIsOnlyShown(state()) ? null : selection.anchorId) ?? id;
  const parentIdOf = (slideId: string) => slides.get(slideId)?.parentId;
  // Two loose items also have equal parents, both undefined, but no group is found for them, so
  // this stays empty and the timeline order is used.
  const siblings = parentIdOf(id) === parentIdOf(anchorId) && groups.get(parentIdOf(id) ?? '')?.childIds;
  // Across groups, a slide is replaced by its group: from y in M[x,y,z] to a loose b, the range
  // runs from M to b.
  const [from, to] = siblings ? [anchorId, id] : [parentIdOf(anchorId) ?? anchorId, parentIdOf(id) ?? id];
  const ordered = siblings || timelineOrder;

  // An anchor that has since been removed is not in the order, so the range shrinks to its other
  // end.
  selection.rangeSelect(ordered.includes(from) ? from : to, to, ordered);
}

/** Backspace is taken for "back" by many, so it doesn't delete what nobody but the show has selected. */
export function deleteSelectedItems(): void {
  if (selectIsOnlyShown(state())) {
    notifyInfo('The slide on the screens stays in the service', {
      id: 'shown-slide-kept',
      description: `To remove it, press it with ${isMacPlatform ? 'Command' : 'Ctrl'} held first.`,
    });
    return;
  }

  removeTimelineItemsWithUndo(selectedIds());
}

export function duplicateSelectedItems(ids: readonly string[] = selectedIds()): void {
  commitPendingTimelineHistory();
  duplicateTimelineItems(ids);
}

export function groupSelectedItems(selected: readonly string[] = selectedIds()): void {
  const { selection, timeline } = state();
  // Must come before topLevelAmong, which would silently drop a group's child from a mixed
  // selection and group the rest.
  if (!canGroupItems(selected, timeline.slides, timeline.groups)) return;

  const ids = topLevelAmong(selected);
  commitPendingTimelineHistory();
  timeline.createGroup(ids, timeline.timelineOrder.length);
  // The earlier snapshot will do here, since the slides' kinds and media types are all that the
  // warning looks at.
  warnIfLargeGroup(slidesOf(ids, timeline.slides));

  // The new group's id is found through its first slide, in the state as it is after the edit;
  // `timeline` still holds the slides from before. Without a parent there is no group to select or
  // name.
  const groupId = state().timeline.slides.get(ids[0] ?? '')?.parentId;
  if (!groupId) return;

  selection.selectOnly(groupId);
  notifyInfo('Give this group a name', {
    id: 'group-rename-prompt',
    duration: RENAME_PROMPT_MS,
    action: { label: 'Rename', onClick: () => state().gridView.startItemRename(groupId) },
  });
}

export function ungroupSelectedItems(selected: readonly string[] = selectedIds()): void {
  const { timeline } = state();
  const ids = ungroupableAmong(selected, timeline.groups);
  // Leaves before the history is touched, so a selection of songs or loose slides has no effect at
  // all.
  if (ids.length === 0) return;

  commitPendingTimelineHistory();
  // The list was fixed before the first group is dissolved, so the changes made along the way
  // don't affect which groups follow.
  for (const id of ids) timeline.ungroup(id);
}
