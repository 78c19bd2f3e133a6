/*
 * Notes the times of events in a ref, so a moving pointer renders nothing, and hands out a stable
 * function that works out the ages when asked.
 */
import { type RefObject, useCallback, useEffect, useRef } from 'react';

const TOUCHES = ['pointermove', 'pointerdown', 'wheel', 'scroll'] as const;

/** Answers how long ago the panel around an element was last touched in any way, and by the pointer. */
export function usePanelTouches(ref: RefObject<HTMLElement | null>) {
  // Before the first touch both ages come out as Infinity.
  const last = useRef({ touch: Number.NEGATIVE_INFINITY, pointer: Number.NEGATIVE_INFINITY });

  useEffect(() => {
    const panel = ref.current?.closest('[data-panel]') ?? ref.current;
    const listening = new AbortController();

    function note({ type, timeStamp }: Event): void {
      last.current.touch = timeStamp;
      // A scroll may come from code, so it does not count as the pointer.
      if (type !== 'scroll') last.current.pointer = timeStamp;
    }
    // Scroll events of inner elements do not bubble; capturing still catches them.
    for (const type of TOUCHES)
      panel?.addEventListener(type, note, { capture: true, passive: true, signal: listening.signal });
    return () => listening.abort();
  }, [ref]);

  return useCallback(() => {
    const now = performance.now();
    return { sinceTouchMs: now - last.current.touch, sincePointerMs: now - last.current.pointer };
  }, []);
}
