/*
 * Compares each rotation with the one shown before and animates the difference. A first layout
 * effect plans the turn and puts it into state; the render that follows lays the element out by
 * it, and a second effect then starts the animation. When it finishes, the state is cleared and
 * the caller returns to its resting style.
 */
import { normalizeRotation } from '@shared/media/rotation';
import type { CanvasSize } from '@shared/presets/canvas';
import type { Box, MediaFit } from '@shared/presets/node';
import { type RefObject, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { prefersReducedMotion } from '@/utils/platform';
import { type Turn, turnBetween } from '@/utils/playback/mediaLayout';

export interface RotationTurnOptions<Target extends HTMLElement> {
  rotation: number | undefined;
  /** A change of this value means another picture, which shows its rotation at once. */
  resetKey: unknown;
  box: Box;
  fit: MediaFit;
  /** Nothing while the size is not known yet. */
  readNaturalSize(element: Target): CanvasSize | null | undefined;
  transformPrefix?: string;
}

const TURN_TIMING = { duration: 320, easing: 'cubic-bezier(0.2, 0, 0, 1)' };

/** Animates a picture through a change of rotation. While `turning` is given, lay the element out by it. */
export function useRotationTurn<Target extends HTMLElement>(
  options: RotationTurnOptions<Target>,
): { ref: RefObject<Target | null>; turning: Turn | null } {
  const { resetKey } = options;
  const rotation = normalizeRotation(options.rotation);
  const ref = useRef<Target>(null);
  // What the last layout showed. It starts with the current values, so nothing turns on mount.
  const shown = useRef({ resetKey, rotation });
  const [turning, setTurning] = useState<Turn | null>(null);

  const planTurn = useEffectEvent((from: number): Turn | null => {
    const natural = ref.current && options.readNaturalSize(ref.current);
    // With no element, an unknown or zero size, or reduced motion, there is no turn and the new
    // rotation shows at once.
    if (!natural?.width || !natural.height || prefersReducedMotion()) return null;

    return turnBetween(from, rotation, natural, options.box, options.fit, options.transformPrefix ?? '');
  });

  // A layout effect sets the turn before the browser paints, so the final position doesn't flash
  // up first. Going from 0 to 90 under the same key plans a turn from 0; if the key changes as
  // well, the result is null.
  useLayoutEffect(() => {
    const before = shown.current;
    shown.current = { resetKey, rotation };
    setTurning(
      before.resetKey === resetKey && before.rotation !== rotation ? planTurn(before.rotation) : null,
    );
  }, [resetKey, rotation]);

  useLayoutEffect(() => {
    if (!turning || !ref.current) return;

    const animation = ref.current.animate({ transform: [turning.from, turning.transform] }, TURN_TIMING);
    animation.onfinish = () => setTurning(null);
    // Runs when another turn replaces this one or the element unmounts. A cancelled animation
    // doesn't call onfinish, so it can't clear the turn that follows.
    return () => animation.cancel();
  }, [turning]);

  return { ref, turning };
}
