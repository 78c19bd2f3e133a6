import { getLivePresenter } from '@/stores/live/livePresenter';
import { createRendererLogger } from '@/utils/logger';
import { presentKeyOfSlide } from '@/utils/timeline/navigation/keys';
import { findPresentableByKeyInAllSlides } from '@/utils/timeline/navigation/projection';
import type { GetState } from '../unifiedState';
import { navigationSettled } from './presentNavigationItem';

const log = createRendererLogger('representLiveSlide');

const LOG_WINDOW_MS = 60_000;

/** Puts the live slide on air again when it is among the slides that an edit changed. */
export function representLiveSlideIfAmong(get: GetState, slideIds: readonly string[]): void {
  represent(get, slideIds).catch((error: unknown) =>
    log.error('Failed to re-present the live slide after an edit', error),
  );
}

async function represent(get: GetState, slideIds: readonly string[]): Promise<void> {
  // A refresh must not call off another slide on its way to the screens, which may be among the changed itself.
  const presenter = getLivePresenter();
  await navigationSettled();
  await presenter.presentationsSettled();

  const slideId = get().live.current?.id;
  if (!slideId || !slideIds.includes(slideId)) return;

  const { slides, groups } = get().timeline;
  const slide = slides.get(slideId);
  if (!slide) return;

  const item = findPresentableByKeyInAllSlides(presentKeyOfSlide(slide), slides, groups);
  if (!item) {
    const message = 'Live slide is not presentable from the timeline for a refresh';
    log.throttle('live-refresh-not-presentable', LOG_WINDOW_MS, 'warn', message, { slideId });
    return;
  }

  const liveSlide = await presenter.convertToLiveSlide(item);
  if (!liveSlide) {
    log.warn('Live slide could not be converted for a refresh');
    return;
  }

  const hasMovedOn = () => get().live.current?.id !== slideId;
  if (!hasMovedOn()) await presenter.presentSlide(liveSlide, hasMovedOn, { isByItself: true });
}
