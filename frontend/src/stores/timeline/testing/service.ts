import { sketchOf, timelineOf } from '@shared/timeline/testing/timelineOf';
import { type LivePresenter, setLivePresenter } from '@/stores/live/livePresenter';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { clearTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';

export const timeline = () => useUnifiedStore.getState().timeline;
export const navigation = () => useUnifiedStore.getState().navigation;
export const sketch = () => sketchOf(timeline());
export const shownToast = () => useNotificationStore.getState().toasts[0];

/** A fresh store holding the sketched service, with nothing live, nothing to undo and no notices. */
export function openService(...given: Parameters<typeof timelineOf>): void {
  useUnifiedStore.getState().resetAll();
  useUnifiedStore.getState().live.clearLive();
  useNotificationStore.getState().clearAll();
  timeline().replaceTimeline(timelineOf(...given));
  clearTimelineHistory();
}

/** Stands in for the screens, and answers the list of the slides that reached them. */
export function recordPresentations(overrides: Partial<LivePresenter> = {}): (string | undefined)[] {
  const presented: (string | undefined)[] = [];
  setLivePresenter({
    convertToLiveSlide: async (item) => (item.isGroupHeader ? null : item.originalSlide),
    async presentSlide(slide) {
      presented.push(slide.id);
      useUnifiedStore.getState().live.setCurrent(slide);
      return { status: 'presented' };
    },
    presentationsSettled: async () => {},
    ...overrides,
  });
  return presented;
}
