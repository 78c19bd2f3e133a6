/*
 * Puts one library item into an existing group. The group's kind is checked first; then the slide
 * is built and handed to the store, and after success the group is queued to open and the addition
 * reported. A kind that the group does not accept leaves only a log line, while unusable data or a
 * refusal by the store brings a toast.
 */
import { useGroupExpansionQueue } from '@/stores/timeline/groupExpansionQueue';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { type DropSlideData, dropTelemetrySource } from '@/utils/timeline/drag/dropSlideData';
import { groupAcceptsSlideKind } from '@/utils/timeline/groups/groupRules';
import { notifyQuickAddFailed, reportSlideAdded } from './addToTimeline';
import { slideFromDropData } from './slideFromDropData';

const log = createRendererLogger('DropStrategies');

/** Adds a library item to a group's children, at their end unless `index` says where. */
export function dropSidebarItemIntoGroup(data: DropSlideData, groupId: string, index?: number): void {
  const { groups, insertSlideIntoGroup } = useUnifiedStore.getState().timeline;
  const groupKind = groups.get(groupId)?.kind;
  if (!groupAcceptsSlideKind(groupKind, data.kind)) {
    log.info(`Sidebar drop rejected: ${groupKind} groups are locked`);
    return;
  }

  const slide = slideFromDropData(data);
  if (!slide || !insertSlideIntoGroup(groupId, slide, index)) {
    notifyQuickAddFailed('dropStrategies');
    return;
  }

  useGroupExpansionQueue.getState().queueExpansion(groupId);
  reportSlideAdded(dropTelemetrySource(data));
}
