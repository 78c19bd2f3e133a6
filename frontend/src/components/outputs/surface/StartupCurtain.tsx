/*
 * Lays a plain colour over the surface and fades it out once the layers report that they have
 * settled, or after two seconds at the latest. Both ways end in `drop`, which first cancels
 * whatever is still waiting, so the curtain falls once.
 */
import { useEffect, useRef, useState } from 'react';
import { useSurface } from '@/hooks/outputs/surfaceContext';
import { backdropOf } from '@/services/outputs/background/backdrop';
import { afterAnimationFrames } from '@/services/outputs/surface/animationFrames';
import { useTransitionsStore } from '@/stores/live/transitionsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const MAX_WAIT_MS = 2000;

const logger = createRendererLogger('Portal:StartupCurtain');

/**
 * Covers a surface that opens in the middle of a service until the slide on air has settled on it.
 * A surface that opens with nothing on air needs none: its first slide comes through the barrier.
 */
export function StartupCurtain({ color }: { color: string }) {
  const { role, layerSync } = useSurface();
  const ref = useRef<HTMLDivElement>(null);
  // Read once at mount and not subscribed, so later slides never bring the curtain back. Null
  // means that nothing is drawn.
  const [coveredFrame, setCoveredFrame] = useState(() => useUnifiedStore.getState().outputs.frames[role]);

  useEffect(() => {
    const curtain = ref.current;
    if (!curtain || !coveredFrame) return;

    const stops: (() => void)[] = [];
    // `splice(0)` empties the list while handing it over, so a second call, from the cleanup after
    // a drop, does nothing.
    const stopWaiting = () => {
      for (const stop of stops.splice(0)) stop();
    };

    const drop = (reason: 'settled' | 'timeout') => {
      stopWaiting();
      logger.debug('Startup curtain dropping', { role, reason });

      const duration = useTransitionsStore.getState().durationMs;
      // The fill holds opacity at 0 until `onfinish` removes the element.
      const fade = curtain.animate({ opacity: 0 }, { duration, easing: 'ease-in-out', fill: 'forwards' });
      fade.onfinish = () => setCoveredFrame(null);
    };

    const timer = setTimeout(drop, MAX_WAIT_MS, 'timeout');
    stops.push(
      () => clearTimeout(timer),
      layerSync.waitForSettled(backdropOf(coveredFrame) !== null, () => {
        // Added to the list late, so that a timeout or unmount during these two frames cancels
        // them too.
        stops.push(afterAnimationFrames(curtain, 2, () => drop('settled')));
      }),
    );
    return stopWaiting;
  }, [coveredFrame, layerSync, role]);

  return (
    coveredFrame && (
      <div
        ref={ref}
        data-testid="startup-curtain"
        data-output-type={role}
        className="absolute inset-0"
        style={{ background: color }}
      />
    )
  );
}
