/*
 * Turns a slide command from the cloud into a slide on the screens. The command runs through a
 * chain of checks, from whether the autopilot listens to what is live right now, and the first
 * that fails ends it without a message. A slide that passes is presented, and becomes the current
 * heard verse once the store shows that it really went live.
 */
import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import type { LiveSlide } from '@shared/frames/liveSlide';
import type { Slides } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { lacksWords } from '@shared/timeline/slideKinds';
import { isHeldByOperator } from '@/services/autopilot/isHeldByOperator';
import { slideOfWords } from '@/services/autopilot/slideInService';
import { presentTimelineSlide } from '@/services/live/autoPresent';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { showsReference } from '@/utils/timeline/findSlideForReference';
import { timelineItemDisplayTitle } from '@/utils/timeline/itemTexts';
import { presentKeyOfSlide } from '@/utils/timeline/navigation/keys';
import { findPresentableByKeyInAllSlides } from '@/utils/timeline/navigation/projection';
import { isOnlyMentioned } from './isOnlyMentioned';
import { resultCoordinator } from './takeHeardVerse';

/** A wrong jump is worse than none, so a slide must be heard more clearly than a verse. */
const CLEAR_MATCH = 0.75;

const logger = createRendererLogger('HeardVerses');

/** Goes to a slide that was asked for by voice, or whose words were read out. */
export async function takeSlideCommand({
  action,
  slideKey,
  confidence,
}: ServerFrames['slide_command']): Promise<void> {
  const isHeeded = useAutopilotControlStore.getState().isListening;
  // The limit itself passes: 0.75 goes on, 0.74 is dropped.
  if (!isHeeded || !slideKey || action === 'clear' || confidence < CLEAR_MATCH) return;
  if (isHeldByOperator()) return;

  const { timeline, live } = useUnifiedStore.getState();
  const heard = findPresentableByKeyInAllSlides(slideKey, timeline.slides, timeline.groups)?.originalSlide;
  const slide = heard && slideOfWords(heard);
  if (!slide || lacksWords(slide) || isShown(slide, live.current, timeline.slides)) return;
  // Taken from the slide that slideOfWords answered, not from the command, so that the check, the
  // log and the presenting all mean the same slide.
  const key = presentKeyOfSlide(slide);
  if (resultCoordinator.shouldSuppressSlideAdvance(key, slide.ref)) return;

  logger.live('Auto-presenting slide match', { key, confidence });
  // Recorded before the await, so that it already stands while the presenting is under way.
  if (slide.ref) resultCoordinator.recordSlideAdvance(slide.ref);
  const detection = { confidence, source: 'verse-detection' };
  await presentTimelineSlide(key, detection, { keepsPosition: isOnlyMentioned(slide) });

  // Read afresh, because `live` from above dates from before the await.
  const shown = useUnifiedStore.getState().live.current;
  const reference = slide.ref ?? timelineItemDisplayTitle(slide);
  if (shown?.id === slide.id)
    useHeardVersesStore.setState({ current: { id: slide.id, reference, slide: shown } });
}

/** The same verse may have come to the screens from outside the service, in another design. */
function isShown({ id, ref }: SlideV3, live: LiveSlide | null, slides: Slides): boolean {
  if (!live || live.id === id) return live !== null;
  // Another slide of this service doesn't count as shown, even with the same reference, so the
  // command still moves to the slide that was asked for.
  const isOfService = slides.has(live.id ?? '');
  return !isOfService && ref !== undefined && showsReference(live, ref);
}
