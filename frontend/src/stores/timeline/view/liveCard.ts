import type { LiveSlide } from '@shared/frames/liveSlide';
import type { SlideV3 } from '@shared/timeline/slide';
import { parseChildKey, slideIdOfKey } from '@/utils/timeline/navigation/keys';
import type { UnifiedState } from '../../unifiedState';

type Show = Pick<UnifiedState, 'live' | 'timeline' | 'navigation'>;

/** The slide of the service that is on the screens; none while they show something from elsewhere. */
export function selectLiveCard({ live: { current }, timeline, navigation }: Show): SlideV3 | undefined {
  const slide = timeline.slides.get(current?.id ?? '');
  if (slide || !current?.parentId) return slide;

  // A change of version gives a song new slides, and moves the position to the one that matches the screens. That one is
  // kept in mind when another item is cued.
  const { currentKey, replacedSlideId } = navigation;
  return [parseChildKey(currentKey ?? '')?.childId, replacedSlideId]
    .map((id) => timeline.slides.get(id ?? ''))
    .find((heir) => heir && showsSameWords(heir, current));
}

/**
 * The slide that the service goes on from: the live one, since the position moves before its slide is on the screens. Where
 * something else has taken that slide's place, such as a verse that a sermon comes back to, it is still the operator's.
 */
export function selectReachedSlide(state: Show): SlideV3 | undefined {
  const { currentKey, cuedItemId, replacedSlideId } = state.navigation;
  const isReplaced = replacedSlideId !== null && cuedItemId === null;
  const position = isReplaced ? state.timeline.slides.get(slideIdOfKey(currentKey) ?? '') : undefined;
  return position ?? selectLiveCard(state);
}

function showsSameWords(heir: SlideV3, { kind, parentId, content }: LiveSlide): boolean {
  const isOfSameSong = heir.parentId === parentId && heir.kind === kind && kind !== 'media';
  return isOfSameSong && (heir.content ?? '') === (content ?? '');
}
