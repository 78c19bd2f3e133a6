/*
 * Turns what went wrong earlier into notices for the operator. Restored work and a page that died
 * are read from the store's start metadata, and are told when that metadata arrives or changes. An
 * unsaved last quit is asked of the main process once per mount, and failures contained there
 * arrive as events until the unmount. Each kind of notice has a fixed id.
 */
import { useEffect } from 'react';
import { notify } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

/**
 * An unknown position counts as not back: the operator is then sent to the timeline, not told to
 * press a key.
 */
function whatToDo(isPositionBack: boolean | undefined): string {
  return isPositionBack ? 'Press Space to show the slide that was on your screens.' : 'Check your timeline.';
}

/**
 * These often come together with a lasting notice, behind which they would otherwise be dropped. A show outlives a crash of
 * the page, and its screens are dark until the operator acts.
 */
const RECOVERED = { duration: 10_000, mustBeSeen: true, critical: true };

const logger = createRendererLogger('RecoveryNotices');

function tellWorkRestored(savedAt: string, advice: string): void {
  const time = new Date(savedAt);
  // An unreadable date does not throw but has NaN as its time; the notice then leaves the time out
  // and gives the advice alone.
  const when = Number.isNaN(time.getTime())
    ? ''
    : `Saved at ${time.toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' })}. `;

  notify.info('Your work was restored', {
    ...RECOVERED,
    id: 'crash-recovery',
    description: when + advice,
  });
}

function tellPageRecovered(advice: string): void {
  notify.info('Orvane recovered', { ...RECOVERED, id: 'renderer-recovery', description: advice });
}

async function tellDirtyExit(): Promise<void> {
  const dirtyExit = await window.appAPI.crash.consumeDirtyExit();
  if (!dirtyExit) return;

  logger.warn('Last quit failed to save the timeline');
  notify.warning('Your last changes may not have been saved', {
    id: 'dirty-exit',
    sticky: true,
    description: 'Orvane had trouble saving. Please check your service.',
  });
}

function tellContainedFailure({ kind }: { kind: string }): void {
  // Any kind other than `restart-needed` gets the second text, which puts the restart off until
  // after the service.
  const description =
    kind === 'restart-needed'
      ? 'It is still running, but restart it when you get a moment.'
      : 'Your screens are still showing. Restart Orvane after the service.';

  notify.warning('Orvane hit a problem', { id: 'main-process-error-contained', sticky: true, description });
}

/** Tells the operator, once and plainly, what went wrong before this page came up. */
export function useRecoveryNotices(): void {
  const start = useUnifiedStore((state) => state.init.metadata);

  // Until the metadata is there, neither notice is sent. One start can lead to both, with the same
  // advice.
  useEffect(() => {
    const advice = whatToDo(start?.isPositionBack);
    if (start?.recoveryTimestamp) tellWorkRestored(start.recoveryTimestamp, advice);
    if (start?.hasPageDied) tellPageRecovered(advice);
  }, [start]);

  useEffect(() => {
    // A failed question is only logged, so it neither surfaces as an unhandled rejection nor keeps
    // the listener below from being attached.
    tellDirtyExit().catch((error) => logger.warn('The last quit could not be asked for', error));
    return window.appAPI.onMainProcessErrorContained(tellContainedFailure);
  }, []);
}
