import { useLayoutEffect, useState } from 'react';

/** What can move an element without changing its size. */
const MOVES = ['resize', 'scroll', 'transitionend', 'animationend'];

/** Where the element is in the window. Null without one, and once it has left the page. */
export function useElementRect(element: Element | null): DOMRect | null {
  const [rect, setRect] = useState<DOMRect | null>(null);

  useLayoutEffect(() => {
    const measure = () => setRect(element?.isConnected ? element.getBoundingClientRect() : null);
    measure();
    if (!element) return;

    let frame = 0;
    const request = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(measure);
    };
    const observer = new ResizeObserver(request);
    observer.observe(element);
    for (const move of MOVES) window.addEventListener(move, request, true);

    return () => {
      cancelAnimationFrame(frame);
      observer.disconnect();
      for (const move of MOVES) window.removeEventListener(move, request, true);
    };
  }, [element]);

  return rect;
}
