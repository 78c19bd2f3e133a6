import type { SlideV3 } from '@shared/timeline/slide';
import { isSongKind } from '@shared/timeline/slideKinds';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { placeOf } from './follower/isAhead';

/** More than the distance of any two slides of an item. */
const ITEM = 1_000_000;
/** Of two that are as near, the one to come is nearer. */
const BACK = 1.1;
/** A sermon comes back to a verse, but a song is sung in its order. */
const BACK_IN_SONG = 1000;
/** A section that is sung again at once is nearer than its next round, except for one that follows straight on. */
const SUNG_AGAIN = 1;

/**
 * Of slides that show the same, as where a passage is read out first and preached on later: one in the item that the
 * service has reached, or else in the nearest. Without a reached slide, the first.
 */
export function nearestSlide(
  slides: readonly SlideV3[],
  reached: SlideV3 | undefined,
  service: TimelineV3,
): SlideV3 | undefined {
  const here = reached ? placeOf(reached, service) : { top: 0, child: 0 };

  function distanceTo(slide: SlideV3): number {
    const { top, child } = placeOf(slide, service);
    const start = top === here.top ? here.child : 0;
    if (isSungAgain(slide, reached, service)) return SUNG_AGAIN + (start - child) / BACK_IN_SONG;

    const withinItem = distance(start, child, isSongKind(slide.kind) ? BACK_IN_SONG : BACK);
    return distance(here.top, top, BACK) * ITEM + withinItem;
  }
  return slides.toSorted((a, b) => distanceTo(a) - distanceTo(b))[0];
}

const distance = (from: number, to: number, back: number) => (to < from ? (from - to) * back : to - from);

/** Whether a slide comes earlier in the section of a song that is being sung. */
function isSungAgain(slide: SlideV3, reached: SlideV3 | undefined, { groups, slides }: TimelineV3): boolean {
  const childIds = groups.get(slide.parentId ?? '')?.childIds ?? [];
  const section = slide.metadata?.sectionLabel;
  const sung = childIds.slice(childIds.indexOf(slide.id), childIds.indexOf(reached?.id ?? '') + 1);
  return (
    Boolean(section) &&
    sung.length > 1 &&
    sung.every((id) => slides.get(id)?.metadata?.sectionLabel === section)
  );
}
