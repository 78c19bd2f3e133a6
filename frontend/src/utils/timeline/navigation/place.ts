import type { TimelineV3 } from '@shared/timeline/timeline';
import { headerKey, makeGapKey, type NavigationKey, presentKeyOfSlide, slideKey } from './keys';
import type { Direction } from './stepping';

/** What waits beside the operator's position, until the next move by hand. */
export interface Waiting {
  /** The item that "next" shows, whoever presses it. */
  cuedItemId: string | null;
  /** The slide that "previous" returns to, since something else took its place on the screens. */
  replacedSlideId: string | null;
}

export const NOTHING_WAITS: Waiting = { cuedItemId: null, replacedSlideId: null };

/** Where the show stands in the service. */
export interface Place extends Waiting {
  /** The operator's row, or a gap between two rows. */
  currentKey: NavigationKey | null;
}

/** The row or gap from which a step starts. */
export function startOfStep(
  direction: Direction,
  { currentKey, cuedItemId, replacedSlideId }: Place,
  { slides, groups }: Pick<TimelineV3, 'slides' | 'groups'>,
  liveSlideId: string | undefined,
): NavigationKey | null {
  const cued = groups.get(cuedItemId ?? '');
  if (direction === 'next' && cued?.childIds.length) return makeGapKey(null, headerKey(cued.id));
  if (direction === 'next' && cuedItemId && slides.has(cuedItemId))
    return makeGapKey(null, slideKey(cuedItemId));

  const replaced = direction === 'previous' && slides.get(replacedSlideId ?? '');
  if (!replaced) return currentKey;
  const key = presentKeyOfSlide(replaced);
  return replaced.id === liveSlideId ? key : makeGapKey(key, null);
}
