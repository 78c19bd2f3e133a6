import type { SlideV3 } from '@shared/timeline/slide';
import { parseChildKey } from '@/utils/timeline/navigation/keys';
import type { UnifiedState } from '../../unifiedState';

/** The slide of the service that is on the screens; none while they show something from elsewhere. */
export function selectLiveCard({
  live: { current },
  timeline,
  navigation,
}: Pick<UnifiedState, 'live' | 'timeline' | 'navigation'>): SlideV3 | undefined {
  const slide = timeline.slides.get(current?.id ?? '');
  if (slide || !current?.parentId) return slide;

  // A change of version gives a song new slides, and moves the position to the one that matches the screens.
  const heir = timeline.slides.get(parseChildKey(navigation.currentKey ?? '')?.childId ?? '');
  const showsSameWords = heir?.kind === current.kind && (heir.content ?? '') === (current.content ?? '');
  return showsSameWords && heir.kind !== 'media' && heir.parentId === current.parentId ? heir : undefined;
}
