import type { TimelineV3 } from '@shared/timeline/timeline';
import { headerKey, makeGapKey, type NavigationKey, presentKeyOfSlide, slideKey } from './keys';
import type { Direction } from './stepping';

/** What waits beside the operator's position, until the next move by hand. */
export interface Waiting {
  /** The item that "next" shows, whoever presses it. */
  cuedItemId: string | null;
  /** The slide that "previous" returns to, since something else took its place on the screens. */
  replacedSlideId: string | null;
  /** When AutoPilot last moved the position. */
  autopilotSteppedAt: number | null;
}

export const NOTHING_WAITS: Waiting = { cuedItemId: null, replacedSlideId: null, autopilotSteppedAt: null };

/** Who presses "next" sooner after a step of AutoPilot has not seen that, and means the same step. */
const UNSEEN_MS = 500;

/** Where the show stands in the service. */
export interface Place extends Waiting {
  /** The operator's row, or a gap between two rows. */
  currentKey: NavigationKey | null;
}

/** Where a press of "next" starts: before the slide to which AutoPilot has gone at the same moment. */
export function placeInSight(place: Place, now: number): Place {
  const { currentKey, autopilotSteppedAt } = place;
  const isUnseen = autopilotSteppedAt !== null && now - autopilotSteppedAt < UNSEEN_MS;
  return isUnseen ? { ...place, currentKey: makeGapKey(null, currentKey) } : place;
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
