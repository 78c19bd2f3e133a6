/*
 * Takes a slide from request to screen: refuses it if its words cannot be had, resolves its
 * designs, builds and dispatches its frames, and then makes it the live slide. A newer request for
 * another slide overtakes one that is still waiting for its designs. Each presentation is also
 * kept in a set until it settles, so that less urgent work can wait for it.
 */
import { type LiveSlide, presentationSlideId } from '@shared/frames/liveSlide';
import { errorMessage } from '@shared/utils/errorName';
import { withTimeout } from '@shared/utils/withTimeout';
import { recordVerseNavigation } from '@/services/autopilot/verseNavigation';
import type { PresentOptions, PresentOutcome } from '@/stores/live/livePresenter';
import { defaultSlideTransition, useTransitionsStore } from '@/stores/live/transitionsStore';
import { notify } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { startClip } from './clipStart';
import { completeWhenShown, hasPendingPresentation } from './completion';
import { withUsableMediaPath } from './mediaSlide';
import { buildOutputFrames, dispatchOutputFrames } from './outputFrames';
import { warnEmptyOutputs } from './presetNotices';
import { resolveSlideDesigns, type SlideDesigns } from './slideDesigns';
import { refuseUnavailableVerse } from './verseRefusal';

const logger = createRendererLogger('Presenter');

const DESIGN_LIMIT_MS = 10_000;

/**
 * The promise resolves to null when a newer request takes over, which ends the wait for designs at
 * once.
 */
function requestFor(slideId: string) {
  const { promise: overtaken, resolve: overtake } = Promise.withResolvers<null>();
  return { slideId, overtaken, overtake: () => overtake(null) };
}

/** A new record for each request that names another slide. Requests for one slide share theirs. */
let latestRequest = requestFor('');

const underWay = new Set<Promise<PresentOutcome>>();

/**
 * The one way for a slide to go live, whoever asks. Resolves once its frames are dispatched, without
 * waiting for the barrier's flip.
 */
export function presentSlide(...request: Parameters<typeof present>): Promise<PresentOutcome> {
  // The callback runs after the assignment, since a promise never calls back in the same turn, so
  // it can refer to the constant it helps to define.
  const presentation = present(...request).finally(() => underWay.delete(presentation));
  underWay.add(presentation);
  return presentation;
}

/** For what may wait, and must not call off a slide that is on its way to the screens. */
export async function presentationsSettled(): Promise<void> {
  // Checks again after each wait, because another presentation may have begun in the meantime.
  while (underWay.size > 0) await Promise.allSettled(underWay);
}

async function present(
  slide: LiveSlide,
  isSuperseded?: () => boolean,
  { operator = null, isByItself = false }: PresentOptions = {},
): Promise<PresentOutcome> {
  const slideId = presentationSlideId(slide);
  // Comes before the request is recorded, so a refused verse does not call off a slide that is on
  // its way.
  const refusal = refuseUnavailableVerse(slide, slideId, { isByItself });
  if (refusal) return { status: 'refused', reason: refusal };

  if (latestRequest.slideId !== slideId) {
    latestRequest.overtake();
    latestRequest = requestFor(slideId);
  }
  const request = latestRequest;
  const requestedAt = performance.now();
  logger.live('Slide advance requested', { slideId, kind: slide.kind });

  // Noted before the designs are there, so the operator's choice is known during the wait.
  if (operator) useUnifiedStore.getState().live.setPicked(slide);
  const { live } = useUnifiedStore.getState();

  try {
    const designs = await Promise.race([
      withTimeout(resolveSlideDesigns(slide, slideId), DESIGN_LIMIT_MS),
      request.overtaken,
    ]);
    // Designs can win the race although a newer request has come in, so the record is compared as
    // well. From this check to the return nothing is awaited, and no other request can come in
    // between.
    if (!designs || request !== latestRequest || isSuperseded?.()) {
      logger.live('Slide advance superseded', { slideId });
      return { status: 'superseded' };
    }

    live.setPresenting(true);
    goLive(withUsableMediaPath(slide), slideId, designs, operator !== null);
    completeWhenShown({ slide, slideId, operator, isByItself, requestedAt });
    return { status: 'presented' };
  } catch (error) {
    // An earlier slide may still be waiting for its flip, so the flag is not simply cleared.
    live.setPresenting(hasPendingPresentation());
    logger.error('Presentation pipeline failed', error, {
      stage: 'Presenter.dispatch.exception',
      slideId,
      kind: slide.kind,
    });
    notify.error("Couldn't show that slide", {
      id: 'present-failed',
      description: 'The screens still show what they showed before.',
      critical: true,
    });
    return { status: 'failed', reason: errorMessage(error) };
  }
}

function goLive(slide: LiveSlide, slideId: string, designs: SlideDesigns, isByHand: boolean): void {
  const frames = buildOutputFrames(designs, slideId, slide);
  dispatchOutputFrames(frames);

  const { live, settings } = useUnifiedStore.getState();
  // Has to come before setCurrent, because it compares the new slide with the one that was live
  // until now.
  startClip(slide, live.current, isByHand);
  live.setCurrent({
    ...slide,
    transition: slide.transition ?? defaultSlideTransition(useTransitionsStore.getState()),
  });
  settings.markHasPresentedOnce();

  warnEmptyOutputs(frames, slide.kind);
  if (slide.kind === 'verse') recordVerseNavigation(slide);
}
