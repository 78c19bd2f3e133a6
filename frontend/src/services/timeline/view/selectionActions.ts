import { type Groups, slidesOf } from '@shared/timeline/queries';
import { notify } from '@/stores/notifications/notify';
import { commitPendingTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { canGroupItems, isNonEmptyGroup } from '@/utils/timeline/groups/groupRules';
import { removeTimelineItemsWithUndo } from '../removeWithUndo';
import { warnIfLargeGroup } from '../warnIfLargeGroup';
import { duplicateTimelineItems } from './duplicateTimelineItems';

const RENAME_PROMPT_MS = 8_000;

const state = useUnifiedStore.getState;

/** The top-level items of the selection, in service order whatever order they were clicked in. */
export function selectedTopLevelIds(): string[] {
  const { timeline, selection } = state();
  return timeline.timelineOrder.filter((id) => selection.selectedIds.has(id));
}

/** Songs are never ungrouped. */
export function ungroupableAmong(ids: readonly string[], groups: Groups): string[] {
  return ids.filter((id) => isNonEmptyGroup(groups.get(id)) && groups.get(id)?.kind !== 'SONG');
}

export function selectAll(): void {
  state().selection.selectMultiple(state().timeline.timelineOrder);
}

/** Selects from the anchor to `id`: slides when both lie in one group, else whole items. */
export function selectRangeTo(id: string): void {
  const { selection, timeline } = state();
  const { timelineOrder, slides, groups } = timeline;
  const anchorId = selection.anchorId ?? id;
  const parentIdOf = (slideId: string) => slides.get(slideId)?.parentId;
  const siblings = parentIdOf(id) === parentIdOf(anchorId) && groups.get(parentIdOf(id) ?? '')?.childIds;
  const [from, to] = siblings ? [anchorId, id] : [parentIdOf(anchorId) ?? anchorId, parentIdOf(id) ?? id];
  const ordered = siblings || timelineOrder;

  selection.rangeSelect(ordered.includes(from) ? from : to, to, ordered);
}

export function deleteSelectedItems(): void {
  const { selection } = state();

  removeTimelineItemsWithUndo(selection.getSelectedIds());
  selection.clearSelection();
}

export function duplicateSelectedItems(): void {
  commitPendingTimelineHistory();
  duplicateTimelineItems(state().selection.getSelectedIds());
}

export function groupSelectedItems(): void {
  const { selection, timeline } = state();
  if (!canGroupItems(selection.getSelectedIds(), timeline.slides, timeline.groups)) return;

  const ids = selectedTopLevelIds();
  commitPendingTimelineHistory();
  timeline.createGroup(ids, timeline.timelineOrder.length);
  warnIfLargeGroup(slidesOf(ids, timeline.slides));

  const groupId = state().timeline.slides.get(ids[0] ?? '')?.parentId;
  if (!groupId) return;

  selection.selectOnly(groupId);
  notify.info('Give this group a name', {
    id: 'group-rename-prompt',
    duration: RENAME_PROMPT_MS,
    action: { label: 'Rename', onClick: () => state().gridView.startItemRename(groupId) },
  });
}

export function ungroupSelectedItems(): void {
  const { selection, timeline } = state();
  const ids = ungroupableAmong(selection.getSelectedIds(), timeline.groups);
  if (ids.length === 0) return;

  commitPendingTimelineHistory();
  for (const id of ids) timeline.ungroup(id);
  selection.clearSelection();
}
