import type { SlideV3 } from '@shared/timeline/slide';
import { isSongKind } from '@shared/timeline/slideKinds';
import { placeOf, type Service } from './follower/isAhead';

/** More than the distance of any two slides of an item. */
const ITEM = 1_000_000;
/** Of two that are as near, the one to come is nearer. */
const BACK = 1.1;
/** A sermon comes back to a verse, but a song is sung in its order. */
const BACK_IN_SONG = 1000;

/**
 * Of slides that show the same, as where a passage is read out first and preached on later: one in the item that the
 * service has reached, or else in the nearest. Without a reached slide, the first.
 */
export function nearestSlide(
  slides: readonly SlideV3[],
  reached: SlideV3 | undefined,
  service: Service,
): SlideV3 | undefined {
  const here = reached ? placeOf(reached, service) : { top: 0, child: 0 };

  function distanceTo(slide: SlideV3): number {
    const { top, child } = placeOf(slide, service);
    const start = top === here.top ? here.child : 0;
    const withinItem = distance(start, child, isSongKind(slide.kind) ? BACK_IN_SONG : BACK);
    return distance(here.top, top, BACK) * ITEM + withinItem;
  }
  return slides.toSorted((a, b) => distanceTo(a) - distanceTo(b))[0];
}

const distance = (from: number, to: number, back: number) => (to < from ? (from - to) * back : to - from);
