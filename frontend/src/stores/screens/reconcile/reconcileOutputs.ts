/*
 * Brings the stored outputs into line with the displays now connected. The binder pairs each
 * output with a display or with none, and every pair is then turned into the output's next record,
 * with a log entry where something changed. Records and the list itself keep their identity when
 * nothing has changed, so callers can compare by reference.
 */
import { isSameBounds } from '@shared/screens/arrangement';
import { createRendererLogger } from '@/utils/logger';
import type { DisplayRecord, OutputConfig } from '../outputRecords';
import { bindOutputsToDisplays, type DisplayHistory, type OutputBinding } from './bindOutputs';

const logger = createRendererLogger('DisplayReconcile');

function logChange(before: OutputConfig, after: OutputConfig): void {
  const { role, customName, displayId } = after;

  if (after.fingerprint !== before.fingerprint) {
    const [was, is] = [before.lastKnownBounds, after.lastKnownBounds];
    // Null means that no earlier bounds were known, so the sizes could not be compared.
    const sizeChanged = was ? was.width !== is?.width || was.height !== is.height : null;
    logger.live('Screen recognized after its mode changed', { role, sizeChanged });
  }

  if (before.displayId === null && displayId !== null) {
    logger.info(`Auto-reconnecting output "${customName}" to display ${displayId}`);
  } else if (before.displayId !== null && displayId === null) {
    logger.info(`Suspending output "${customName}" — its display was removed`);
  }
}

/** Answers the same record when nothing about it changes. */
function followBinding({ output, display, ambiguous }: OutputBinding): OutputConfig {
  const wasBound = output.displayId !== null;
  const isBound = display !== null;
  // A guess teaches the output nothing, or the next guess would pass for knowledge.
  const certain = ambiguous ? null : display;

  // An output on display 4 that loses its screen gets displayId null and lastDisplayId 4, and
  // keeps that 4 through later runs until it is bound again. The enabled flag is touched only when
  // a screen goes or comes back, so an output switched off while bound stays off.
  const next: OutputConfig = {
    ...output,
    displayId: display?.id ?? null,
    lastDisplayId: display ? undefined : (output.displayId ?? output.lastDisplayId),
    enabled: wasBound === isBound ? output.enabled : isBound,
    lastKnownBounds: certain?.bounds ?? output.lastKnownBounds,
    hardwareId: certain?.hardwareId ?? output.hardwareId,
    fingerprint: certain?.fingerprint || output.fingerprint,
  };

  // The enabled flag needs no test here, since it can only change together with displayId.
  const isUnchanged =
    next.displayId === output.displayId &&
    next.hardwareId === output.hardwareId &&
    next.fingerprint === output.fingerprint &&
    isSameBounds(next.lastKnownBounds, output.lastKnownBounds);
  if (isUnchanged) return output;

  logChange(output, next);
  return next;
}

/** Suspends the outputs whose screen has gone, and turns on those whose screen is back. */
export function reconcileOutputs(
  outputs: readonly OutputConfig[],
  displays: readonly DisplayRecord[],
  history: DisplayHistory,
) {
  const { bindings, unmatched } = bindOutputsToDisplays(outputs, displays, history);
  const followed = bindings.map(followBinding);
  // The map above always builds a new array, so the records are compared one by one to tell
  // whether the old list can be handed back.
  const hasChanged = followed.some((output, index) => output !== outputs[index]);

  return { bindings, unmatched, outputs: hasChanged ? followed : outputs };
}
