import { isGroup, type TimelineItem } from '@shared/timeline/queries';
import { useGroupExpansionQueue } from '@/stores/timeline/groupExpansionQueue';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { groupAcceptsSlideKind } from '@/utils/timeline/groups/groupRules';
import { addDropDataToTimeline, reportSlideAdded } from './addToTimeline';
import { type DropSlideData, dropTelemetrySource } from './dropSlideData';
import { slideFromDropData } from './slideFromDropData';

const log = createRendererLogger('DropStrategies');

const TIMELINE_TARGETS = ['timeline-end', 'grid-list-end', 'grid-body'];
const TIMELINE_TARGET_PREFIXES = ['timeline:', 'mini:', 'group-drop:', 'grid-insert:'];

/** One drop from the library browser, as the view hands it over. */
export interface DropContext {
  over?: { data: { current?: { sourceType?: unknown } } } | null;
  overId: string;
  slideData: DropSlideData;
  topLevelItems: readonly TimelineItem[];
  /** The insertion marker that the view kept among a group's children. */
  getSavedGroupInsertionIndex(groupId: string): number | null;
}

interface Flag {
  current: boolean;
}

/**
 * Turns a count of visible rows into a place in the top-level order. A point among the children of an
 * open group lands just after that group.
 */
export function projectedToCanonicalIndex(projectedIndex: number, items: readonly TimelineItem[]): number {
  let rows = 0;
  for (const [index, item] of items.entries()) {
    if (rows >= projectedIndex) return index;

    const isOpen =
      isGroup(item) && (item.animationPhase === 'expanded' || item.animationPhase === 'expanding');
    rows += 1 + (isOpen ? item.childIds.length : 0);
  }
  return items.length;
}

export function dropSidebarItemIntoGroup(
  { slideData, getSavedGroupInsertionIndex }: DropContext,
  groupId: string,
): void {
  const { groups, insertSlideIntoGroup } = useUnifiedStore.getState().timeline;
  const groupKind = groups.get(groupId)?.kind;
  if (!groupAcceptsSlideKind(groupKind, slideData.kind)) {
    log.info(`Sidebar drop rejected: ${groupKind} groups are locked`);
    return;
  }

  const slide = slideFromDropData(slideData);
  if (!slide || !insertSlideIntoGroup(groupId, slide, getSavedGroupInsertionIndex(groupId) ?? undefined))
    return;

  useGroupExpansionQueue.getState().queueExpansion(groupId);
  reportSlideAdded(dropTelemetrySource(slideData));
}

/** Adds the item at `explicitIndex`, else at the row the view reports, else at the end. */
export async function dropSidebarItemOnTimeline(
  context: DropContext,
  isOverTimelineRef: Flag,
  wasDropSuccessfulRef: Flag,
  projectedIndex: number | null,
  explicitIndex?: number,
): Promise<void> {
  const isAccepted = isOverTimelineRef.current || isTimelineTarget(context);
  isOverTimelineRef.current = false;
  wasDropSuccessfulRef.current = isAccepted;
  if (!isAccepted) {
    log.info('Sidebar drag cancelled: dropped outside the timeline');
    return;
  }

  const index = explicitIndex ?? projectedToCanonicalIndex(projectedIndex ?? Infinity, context.topLevelItems);
  await addDropDataToTimeline(context.slideData, { index });
}

function isTimelineTarget({ over, overId }: DropContext): boolean {
  return (
    TIMELINE_TARGETS.includes(overId) ||
    TIMELINE_TARGET_PREFIXES.some((prefix) => overId.startsWith(prefix)) ||
    over?.data.current?.sourceType === 'timeline'
  );
}
