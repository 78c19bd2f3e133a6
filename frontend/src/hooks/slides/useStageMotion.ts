/*
 * Animates the stage between its place at rest and the place of its card, measuring both when
 * `isClosing` changes and on mount. Nothing moves under reduced motion, or on opening when
 * `growsFromCard` is false.
 */
import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';
import { prefersReducedMotion } from '@/utils/platform';

export const STAGE_MOTION_MS = 240;

const AT_REST = { transform: 'none' };

/** Grows the stage out of its card as it opens, and shrinks it back into the card as it closes. */
export function useStageMotion(
  stageRef: RefObject<HTMLElement | null>,
  {
    isClosing,
    growsFromCard,
    findCard,
  }: { isClosing: boolean; growsFromCard: boolean; findCard(): Element | null },
): void {
  const animate = useEffectEvent((closes: boolean) => {
    const stage = stageRef.current;
    if (!stage || prefersReducedMotion() || !(closes || growsFromCard)) return undefined;

    const onCard = transformOnto(stage.getBoundingClientRect(), findCard()?.getBoundingClientRect());
    // Once closed, the stage holds its last frame; without the fill it would jump back to full
    // size until it is removed.
    return stage.animate(closes ? [AT_REST, onCard] : [onCard, AT_REST], {
      duration: STAGE_MOTION_MS,
      easing: 'cubic-bezier(0.2, 0, 0, 1)',
      fill: closes ? 'forwards' : 'none',
    });
  });

  useLayoutEffect(() => {
    const animation = animate(isClosing);
    // Runs before the next animation starts, so a stage closed while still opening is measured
    // untransformed.
    return () => animation?.cancel();
  }, [isClosing]);
}

function transformOnto(stage: DOMRect, card: DOMRect | undefined) {
  if (!card) return { transform: 'scale(0.96)' };

  // Scaling is about the centre, so the centres are compared: from 800 to 300 gives -500px, and a
  // 200px card for a 1000px stage gives scale 0.2.
  const x = card.x + card.width / 2 - (stage.x + stage.width / 2);
  const y = card.y + card.height / 2 - (stage.y + stage.height / 2);
  return { transform: `translate(${x}px, ${y}px) scale(${card.width / stage.width})` };
}
