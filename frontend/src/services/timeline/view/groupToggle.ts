import type { GroupV3 } from '@shared/timeline/group';
import { useGroupExpansionQueue } from '@/stores/timeline/groupExpansionQueue';
import { revealOpenedGroup } from '@/stores/timeline/view/revealStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { getGroupKindConfig } from '@/utils/timeline/groups/groupKinds';

const OPENING_MS = 500;

const state = useUnifiedStore.getState;

function animate(group: GroupV3, isExpanded: boolean, onSettled?: (groupId: string) => void): void {
  const animationPhase = isExpanded ? 'expanding' : 'collapsing';
  const durationMs = isExpanded ? OPENING_MS : getGroupKindConfig(group.kind).animation.collapseDuration;
  state().timeline.setGroupAnimationState(group.id, { isExpanded, renderChildren: true, animationPhase });

  setTimeout(() => {
    const { groups, setGroupExpanded } = state().timeline;
    if (groups.get(group.id)?.animationPhase !== animationPhase) return;

    setGroupExpanded(group.id, isExpanded);
    onSettled?.(group.id);
  }, durationMs);
}

/** Opens or closes a group in the strip. */
export function handleGroupToggle(groupId: string): void {
  const { timeline, navigation } = state();
  const group = timeline.groups.get(groupId);
  if (!group) return;

  if (group.isExpanded) navigation.markUserCollapsed(groupId);
  else navigation.markUserExpanded(groupId);

  // Scrolling at once would put a slide under the second half of a double click.
  animate(group, !group.isExpanded, group.isExpanded ? undefined : revealOpenedGroup);
}

/** Opens, in both layouts, the groups that a drag rests on or has dropped into. */
export function openQueuedGroups(): () => void {
  return useGroupExpansionQueue.subscribe(({ pendingExpansions: [groupId], dequeueExpansion }) => {
    if (!groupId) return;

    const group = state().timeline.groups.get(groupId);
    if (group && !group.isExpanded) animate(group, true);
    state().gridView.unfoldItem(groupId);
    dequeueExpansion(groupId);
  });
}
