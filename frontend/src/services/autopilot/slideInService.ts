import type { SlideV3 } from '@shared/timeline/slide';
import { selectReachedSlide } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isAhead } from '@/utils/autopilot/follower/isAhead';
import { nearestSlide } from '@/utils/autopilot/nearestSlide';
import { findTimelineSlideForReference, type ReferenceMatch } from '@/utils/timeline/findSlideForReference';

/** The slide with which the service itself shows a verse. */
export function slideOfVerse(reference: string): ReferenceMatch | null {
  const state = useUnifiedStore.getState();
  return findTimelineSlideForReference(reference, state.timeline, selectReachedSlide(state));
}

/**
 * The slide that is meant by words which were heard. Where several have them, as each round of a chorus does, the words
 * alone do not tell which.
 */
export function slideOfWords(heard: SlideV3): SlideV3 {
  const state = useUnifiedStore.getState();
  const { slides } = state.timeline;
  const alike = heard.content ? [...slides.values()].filter(({ content }) => content === heard.content) : [];
  return nearestSlide(alike, selectReachedSlide(state), state.timeline) ?? heard;
}

/** Of the slide that the song follower names. What seems to be sung again may be the next round of a chorus. */
export function slideOfSinging(named: SlideV3): SlideV3 {
  const state = useUnifiedStore.getState();
  const reached = selectReachedSlide(state);
  const progress = { itemId: reached?.parentId ?? reached?.id ?? null, liveSlide: reached };
  return isAhead(named, progress, state.timeline) ? named : slideOfWords(named);
}
