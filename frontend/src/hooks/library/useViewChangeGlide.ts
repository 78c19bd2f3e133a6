import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { getGridColumns, useMediaPanelStore } from '@/stores/library/mediaPanelStore';
import { prefersReducedMotion } from '@/utils/platform';
import { runFlipAnimation } from '@/utils/runFlipAnimation';

const MARK = 'data-flip-card';
const GLIDE = { duration: 320, easing: 'cubic-bezier(0.25, 0.1, 0.25, 1)' };

const cardsIn = (scope: HTMLElement | null) => [...(scope?.querySelectorAll<HTMLElement>(`[${MARK}]`) ?? [])];

/** Lets the cards glide to their new places when the panel changes its number of columns. */
export function useViewChangeGlide(scopeRef: RefObject<HTMLElement | null>): void {
  const firstRects = useRef<Map<string, DOMRect>>(null);

  // The store tells its listeners before React draws, so this still sees the old layout.
  useEffect(
    () =>
      useMediaPanelStore.subscribe((panel, previous) => {
        if (getGridColumns(panel) === getGridColumns(previous) || prefersReducedMotion()) return;

        const cards = cardsIn(scopeRef.current);
        firstRects.current = new Map(
          cards.map((card) => [card.getAttribute(MARK) ?? '', card.getBoundingClientRect()]),
        );
      }),
    [scopeRef],
  );

  useLayoutEffect(() => {
    const scope = scopeRef.current;
    if (!scope || !firstRects.current) return;

    runFlipAnimation({
      scope,
      attr: MARK,
      elements: cardsIn(scope),
      firstRects: firstRects.current,
      apply() {},
      ...GLIDE,
    });
    firstRects.current = null;
  });
}
