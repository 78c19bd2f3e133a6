import { type RefObject, useLayoutEffect, useState } from 'react';
import type { Axis, Stretch } from '@/utils/timeline/layout/timelineLayout';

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

/** The part of a scrolled element's content that is worth drawing. */
export function useVisibleStretch(ref: RefObject<HTMLElement | null>, axis: Axis): Stretch {
  const [start, setStart] = useState(0);
  const [end, setEnd] = useState(0);

  useLayoutEffect(() => {
    if (!ref.current) return;

    return watchView(ref.current, axis, (view) => {
      setStart((Math.floor(view.start / STEP_PX) - 1) * STEP_PX);
      setEnd((Math.ceil(view.end / STEP_PX) + 1) * STEP_PX);
    });
  }, [ref, axis]);

  return { start, end };
}
