import { notify } from '@/stores/notifications/notify';
import { commitPendingTimelineHistory, undoTimeline } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { describeGroupItem, describeSlideItem } from '@/utils/timeline/itemTexts';

const UNDO_WINDOW_MS = 6_000;

const timeline = () => useUnifiedStore.getState().timeline;

let closeOffer: (() => void) | null = null;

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
  offerUndo(items.length === 1 ? `Removed ${title}.` : `Removed ${items.length} items.`);
}

/** Any later change ends the offer, so Undo never undoes anything but the removal it announced. */
function offerUndo(message: string): void {
  closeOffer?.();

  const toastId = notify.success(message, {
    duration: UNDO_WINDOW_MS,
    critical: true,
    action: { label: 'Undo', onClick: undo },
  });
  const timer = setTimeout(close, UNDO_WINDOW_MS);
  const stopWatching = useUnifiedStore.subscribe((state) => state.timeline._version, close);
  closeOffer = close;

  function close(): void {
    closeOffer = null;
    clearTimeout(timer);
    stopWatching();
    notify.dismiss(toastId);
  }

  function undo(): void {
    if (closeOffer !== close) return;
    close();
    undoTimeline();
  }
}
