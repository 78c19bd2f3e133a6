/*
 * Helps tests to set up a service and read which slide is live. Slides get default text fields, so
 * that a sketch needs to name only what matters to the test.
 */
import type { SlideV3 } from '@shared/timeline/slide';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { installLivePresenter } from '../navigationPresenter';

export const liveSlideId = () => useUnifiedStore.getState().live.current?.id;

export function textSlideFields(text: string): Partial<SlideV3> {
  return {
    layout: 'body',
    content: text,
    payload: { type: 'slide', layout: 'body', fields: [{ role: 'slide-body', text }] },
  };
}

/** Opens a sketched service whose slides can all be presented. Each shows its own id. */
export function openService(...sketch: Parameters<typeof timelineOf>): void {
  const timeline = timelineOf(...sketch);
  // The sketch's own fields come last and win, so a slide sketched as media keeps its kind and
  // path.
  const slides = new Map(
    [...timeline.slides].map(([id, slide]) => [id, { ...textSlideFields(id), ...slide }]),
  );

  installLivePresenter();
  useUnifiedStore.getState().timeline.replaceTimeline({ ...timeline, slides });
}
