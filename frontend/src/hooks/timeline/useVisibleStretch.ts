import { type RefObject, useLayoutEffect, useState } from 'react';
import { shiftOfView } from '@/utils/timeline/layout/following';
import type { Axis, Stretch, TimelineLayout } from '@/utils/timeline/layout/timelineLayout';

/** Scrolling renders again only once in so many pixels, and at least so many are drawn beyond each end. */
const STEP_PX = 160;

export function viewOf(element: HTMLElement, axis: Axis): Stretch {
  return axis === 'x'
    ? { start: element.scrollLeft, end: element.scrollLeft + element.clientWidth }
    : { start: element.scrollTop, end: element.scrollTop + element.clientHeight };
}

/** Calls `onChange` now and whenever the element scrolls or changes size. Answers the clean-up. */
export function watchView(element: HTMLElement, axis: Axis, onChange: (view: Stretch) => void): () => void {
  const report = () => onChange(viewOf(element, axis));
  const observer = new ResizeObserver(report);

  observer.observe(element);
  element.addEventListener('scroll', report, { passive: true });
  report();

  return () => {
    observer.disconnect();
    element.removeEventListener('scroll', report);
  };
}

const drawnAround = ({ start, end }: Stretch): Stretch => ({
  start: (Math.floor(start / STEP_PX) - 1) * STEP_PX,
  end: (Math.ceil(end / STEP_PX) + 1) * STEP_PX,
});

/**
 * The part of a scrolled element's content that is worth drawing. The view keeps to what it shows when something before
 * it changes, such as a group that opens.
 */
export function useVisibleStretch(ref: RefObject<HTMLElement | null>, layout: TimelineLayout): Stretch {
  const { axis } = layout;
  const [start, setStart] = useState(0);
  const [end, setEnd] = useState(0);
  const [placed, setPlaced] = useState({ layout, shift: 0 });

  // While drawing, so that what is in view stays mounted: a name may be typed there.
  if (placed.layout !== layout) {
    const shift = ref.current ? shiftOfView(placed.layout, layout, viewOf(ref.current, axis)) : 0;
    setPlaced({ layout, shift });
    setStart(start + shift);
    setEnd(end + shift);
  }

  useLayoutEffect(() => {
    const scroller = ref.current;
    if (!scroller || placed.shift === 0) return;

    // Nothing glides to where it already is for the eye.
    scroller.toggleAttribute('data-shifted', true);
    scroller.scrollBy({ [axis === 'x' ? 'left' : 'top']: placed.shift, behavior: 'instant' });
    scroller.toggleAttribute('data-shifted', false);
  }, [ref, axis, placed]);

  useLayoutEffect(() => {
    if (!ref.current) return;

    return watchView(ref.current, axis, (view) => {
      const drawn = drawnAround(view);
      setStart(drawn.start);
      setEnd(drawn.end);
    });
  }, [ref, axis]);

  return { start, end };
}
