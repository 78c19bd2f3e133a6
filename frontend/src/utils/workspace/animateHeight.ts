import { prefersReducedMotion } from '../platform';

/** As long as the screens of the live preview take to their new places. */
const MOVE = { duration: 400, easing: 'cubic-bezier(0.22, 1, 0.36, 1)' };

/**
 * Lets an element that already has its new height grow or shrink to it. With `keepFootprint` its lower edge stays
 * where it is. Answers what cuts it short.
 */
export function animateHeight(
  element: HTMLElement,
  from: number,
  to: number,
  { keepFootprint = false } = {},
): () => void {
  if (prefersReducedMotion()) return () => {};

  const height = [`${from}px`, `${to}px`];
  const marginTop = [`${to - from}px`, '0px'];
  const animation = element.animate({ height, ...(keepFootprint && { marginTop }) }, MOVE);
  return () => animation.cancel();
}
