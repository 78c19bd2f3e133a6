import { type RefObject, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '@/utils/platform';

const DURATION_MS = 350;
/** To measure more would hold up every edit of a very long service. */
const MOST_ROWS = 100;
const EASING = 'cubic-bezier(0.22, 1, 0.36, 1)';

/**
 * Lets the rows of a list glide to their new places when its order changes. Each child of the list is named by
 * `data-flip-id`. While a drag places the rows itself, their places are only noted.
 */
export function useFlipAnimation(
  ref: RefObject<HTMLElement | null>,
  order: string,
  isDisabled: boolean,
): void {
  const previous = useRef({ tops: new Map<string, number>(), isDisabled });

  useLayoutEffect(() => {
    const found = [...(ref.current?.querySelectorAll<HTMLElement>('[data-flip-id]') ?? [])];
    const rows = found.length <= MOST_ROWS ? found : [];
    const tops = new Map(rows.map((row) => [row.dataset.flipId ?? '', row.offsetTop]));
    const mayMove = !isDisabled && !previous.current.isDisabled && !prefersReducedMotion();

    for (const row of mayMove ? rows : []) {
      const id = row.dataset.flipId ?? '';
      const shift = (previous.current.tops.get(id) ?? row.offsetTop) - row.offsetTop;
      if (Math.abs(shift) < 1) continue;

      row.animate({ translate: [`0 ${shift}px`, '0 0'] }, { duration: DURATION_MS, easing: EASING });
    }
    previous.current = { tops, isDisabled };
  }, [ref, order, isDisabled]);
}
