/*
 * Presents slides on behalf of a detection, either a verse that was heard or a slide of the
 * service. Both ways pass through one gate, which compares the confidence with the configured
 * threshold and keeps the control store's status in step with the outcome. The exported functions
 * differ only in the presenting function that they hand to that gate.
 */
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { currentOperator } from '@/stores/live/operator';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { createVerseSlide, type VerseFacts } from '@/utils/timeline/createVerseSlide';
import { type KeyOutcome, presentProjectionKey } from './navigationPresenter';
import { presentSlide } from './pipeline/presentSlide';

interface Detection {
  confidence: number;
  /** Presents whatever the confidence, as when the operator has confirmed it. */
  force?: boolean;
  /** "operator", or another word for the usage event. */
  source: string;
}

const logger = createRendererLogger('AutoPresent');

/** Never rejects: what came of it is left in the control store's status. */
async function presentIfConfident({ confidence, force }: Detection, present: () => Promise<KeyOutcome>) {
  const { config, status: before, setStatus, setError } = useAutopilotControlStore.getState();
  // A confidence equal to the threshold passes. Below it the call ends before the status or an
  // earlier error is touched, unless the detection is forced.
  if (!force && confidence < config.confidenceThreshold) return;

  setError(null);
  setStatus('presenting');
  try {
    const outcome = await present();

    // Nothing of this request reached the screens, yet nothing broke either, so the status from
    // before comes back. Of the other outcomes, "presented" becomes a success and the rest, such
    // as "convert-failed", an error.
    if (outcome === 'not-found' || outcome === 'superseded') setStatus(before);
    else setStatus(outcome === 'presented' ? 'success' : 'error');
  } catch (failure) {
    // Anything can be thrown, but the store and the log are given an Error, so other values are
    // replaced by one.
    const error = failure instanceof Error ? failure : new Error('Unknown error during auto-present');
    logger.error('❌ Present failed:', error);
    setError(error);
  }
}

/** Presents a verse that was heard, which need not be in the service. */
export function autoPresent(verse: VerseFacts, detection: Detection): Promise<void> {
  const { source } = detection;

  return presentIfConfident(detection, async () => {
    const startedAt = performance.now();
    // Only a detection with the source "operator" is credited to a person; for any other the
    // operator is null.
    const operator = source === 'operator' ? currentOperator() : null;
    const { status } = await presentSlide(createVerseSlide(verse), undefined, { operator });

    // The event is sent only for a verse that was shown, and its duration includes building the
    // slide.
    if (status === 'presented') {
      const durationMs = Math.round(performance.now() - startedAt);
      const props = { slideKind: 'verse', presetId: verse.presetId, durationMs, source };
      emitTelemetry({ kind: 'slide.presented', v: 1, props });
    }
    return status;
  });
}

export function presentTimelineSlide(
  key: string,
  detection: Detection,
  options?: Parameters<typeof presentProjectionKey>[2],
): Promise<void> {
  // `presentProjectionKey` sends the usage event for this path itself, so none is sent here.
  return presentIfConfident(detection, () => presentProjectionKey(key, detection.source, options));
}
