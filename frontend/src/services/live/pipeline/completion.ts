/*
 * Decides when a slide counts as shown, and does what follows from that: it ends the presenting
 * state, records the slide and ticks it off. Frames that are staged are waited for through the
 * store's commit callback; otherwise completion is immediate. At most one presentation waits at a
 * time, and a newer one replaces it but inherits part of its origin.
 */
import type { LiveSlide } from '@shared/frames/liveSlide';
import { tickOffAiredSlide } from '@/services/autopilot/tickOffAiredSlide';
import { recordAiredSlide } from '@/services/serviceRecord/serviceRecord';
import type { Operator } from '@/stores/live/operator';
import { commitKeyOf } from '@/stores/live/outputsSlice';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { noteSlideShown } from '../show';

interface Presentation {
  slide: LiveSlide;
  slideId: string;
  operator: Operator | null;
  isByItself: boolean;
  requestedAt: number;
}

const logger = createRendererLogger('Presenter');

/** The one presentation whose frames are staged and wait for the barrier. */
let pending: (Presentation & { key: string }) | null = null;

export function hasPendingPresentation(): boolean {
  return pending !== null;
}

/** Call it once the frames are dispatched. */
export function completeWhenShown(presentation: Presentation): void {
  const { outputs } = useUnifiedStore.getState();
  const key = commitKeyOf(outputs.staged);
  const superseded = pending;
  pending = null;

  if (superseded) logger.live('Slide advance superseded', { slideId: superseded.slideId });
  // A slide that replaces one still waiting carries on its origin. If the operator asks for A and
  // B follows by itself before A is shown, B is completed with A's operator and does not count as
  // by itself.
  const showing = {
    ...presentation,
    operator: presentation.operator ?? superseded?.operator ?? null,
    isByItself: presentation.isByItself && (superseded?.isByItself ?? true),
  };

  // Without a commit key no frames are staged, so there is no commit to wait for.
  if (key === undefined) {
    complete(showing);
    return;
  }

  pending = { ...showing, key };
  // The key is compared because a commit may belong to other frames than those of the waiting
  // presentation.
  outputs.registerOnCommit('present-pipeline', (committedKey) => {
    if (pending?.key === committedKey) complete(pending);
  });
}

function complete({ requestedAt, slide, slideId, operator, isByItself }: Presentation): void {
  // Cleared first, so that `hasPendingPresentation` already answers false to whatever the calls
  // below set off.
  pending = null;

  const elapsedMs = Math.round(performance.now() - requestedAt);
  logger.live('Slide presented', { slideId, elapsedMs, byHand: operator !== null });
  useUnifiedStore.getState().live.setPresenting(false);
  if (!isByItself) noteSlideShown();
  recordAiredSlide(slide, slideId, isByItself);
  tickOffAiredSlide(slide);
}
