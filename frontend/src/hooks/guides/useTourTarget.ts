import { useEffect, useState } from 'react';
import { guideController } from '@/services/guides/guideController';
import { findByRole, isStepSatisfied, waitForAnchor } from '@/utils/guides/anchors';
import type { TourDefinition, TourStep } from '@/utils/guides/tours';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { useElementRect } from './useElementRect';

const STEP_WAIT_MS = 5000;

const logger = createRendererLogger('Tour');

async function findTarget(
  { anchor, fallback, waitForElementMs = STEP_WAIT_MS }: TourStep,
  signal: AbortSignal,
): Promise<HTMLElement | null> {
  try {
    return await waitForAnchor(anchor, { timeoutMs: waitForElementMs, signal });
  } catch {
    return fallback ? findByRole(fallback) : null;
  }
}

/** The control of a tour's step and its place, once both are known. A step that cannot be shown is passed over. */
export function useTourTarget(tour: TourDefinition, stepIndex: number) {
  const [found, setFound] = useState<{ step: TourStep; element: HTMLElement } | null>(null);
  const step = tour.steps[stepIndex];
  const element = found?.step === step ? (found?.element ?? null) : null;
  // The box that is drawn around an input is its frame's.
  const frame = element?.closest('[data-field-frame]') ?? element;
  const rect = useElementRect(frame);
  // A dialog that closes takes its controls along, and a list that is drawn anew replaces them.
  const isSought = !element?.isConnected;

  useEffect(() => {
    if (!step || !isSought) return;
    const search = new AbortController();

    async function seek(wanted: TourStep) {
      const target = await findTarget(wanted, search.signal);
      if (search.signal.aborted) return;
      if (target && !isStepSatisfied(wanted)) return setFound({ step: wanted, element: target });

      if (!target) {
        logger.warn(`Tour "${tour.id}" step ${stepIndex} anchor "${wanted.anchor}" not found — skipping`);
        const props = { tourId: tour.id, stepIndex, target: wanted.anchor };
        emitTelemetry({ kind: 'tour.step_skipped', v: 1, props });
      }
      guideController.next();
    }
    void seek(step);

    return () => search.abort();
  }, [tour, step, stepIndex, isSought]);

  return { element, frame, rect };
}
