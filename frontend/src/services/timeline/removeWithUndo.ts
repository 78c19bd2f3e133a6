import { offerUndo } from '@/stores/notifications/offerUndo';
import { commitPendingTimelineHistory, undoTimeline } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { describeGroupItem, describeSlideItem } from '@/utils/timeline/itemTexts';

const UNDO_WINDOW_MS = 6_000;

const timeline = () => useUnifiedStore.getState().timeline;

/** Removes slides and groups. When all of them were top-level items, a toast offers to undo it. */
export function removeTimelineItemsWithUndo(ids: readonly string[]): void {
  const { slides, groups, timelineOrder, removeSlide, removeMultiple } = timeline();
  const items = [...new Set(ids)].flatMap((id) => groups.get(id) ?? slides.get(id) ?? []);
  const [first] = items;
  if (!first) return;

  const removedIds = items.map((item) => item.id);
  const allTopLevel = removedIds.every((id) => timelineOrder.includes(id));
  if (allTopLevel) commitPendingTimelineHistory();

  if (items.length === 1) removeSlide(first.id);
  else removeMultiple(removedIds);
  if (!allTopLevel || timeline().timelineOrder.includes(first.id)) return;

  const { title } = first.type === 'GROUP' ? describeGroupItem(first, slides) : describeSlideItem(first);
  offerUndoOfRemoval(items.length === 1 ? `Removed ${title}.` : `Removed ${items.length} items.`);
}

/** Any later change ends the offer, so Undo never undoes anything but the removal it announced. */
function offerUndoOfRemoval(message: string): void {
  let stopWatching = () => {};
  const withdraw = offerUndo(message, {
    undo() {
      stopWatching();
      undoTimeline();
    },
    keep: () => stopWatching(),
    windowMs: UNDO_WINDOW_MS,
  });
  stopWatching = useUnifiedStore.subscribe((state) => state.timeline._version, withdraw);
}
