/*
 * Polls the window reference and reacts when it holds a closed window. Each loss is recorded as a
 * crash, whose answer decides between reopening after a short delay and disabling the output.
 * While the page is leaving, the loss is passed over and looked at again at the next poll.
 */
import { type RefObject, useEffect, useEffectEvent } from 'react';
import { recordCrash } from '@/services/outputs/windows/crashTracker';
import { isPageLeaving } from '@/services/outputs/windows/pageLeaving';
import { createRendererLogger } from '@/utils/logger';

const POLL_MS = 2000;
const RECOVERY_DELAY_MS = 500;

const logger = createRendererLogger('Portal:Watchdog');

interface WatchdogOptions {
  outputId: string;
  outputName: string;
  portalWindowRef: RefObject<Pick<Window, 'closed'> | null>;
  onWindowLost(): void;
  onDisableOutput(): void;
}

/** Notices an output window that vanished without unloading, as when it is destroyed from outside. */
export function useOutputWindowWatchdog(options: WatchdogOptions): void {
  const { outputId, outputName, portalWindowRef } = options;
  // As effect events, the callbacks are current whenever the timers call them, and new ones from a
  // render don't restart the poll.
  const onWindowLost = useEffectEvent(options.onWindowLost);
  const onDisableOutput = useEffectEvent(options.onDisableOutput);

  useEffect(() => {
    let reported: object | undefined;
    let recovery: ReturnType<typeof setTimeout> | undefined;

    const poll = setInterval(() => {
      const child = portalWindowRef.current;
      // Compared by identity: the same closed window is handled once, while a replacement that
      // closes later counts as a new loss.
      if (!child?.closed || child === reported) return;

      // Not marked as reported: should the quit be called off, the window must still come back.
      if (isPageLeaving()) return;

      reported = child;
      logger.warn(`Window for "${outputName}" found closed. Triggering recovery.`);

      if (recordCrash(outputId).shouldDisable) {
        logger.error(`Window for "${outputName}" crashed 3 times in 30s. Disabling.`);
        onDisableOutput();
      } else {
        // With the poll's interval, the callback comes about 2.5 s after the window closed at the
        // latest, if timers run on time.
        recovery = setTimeout(() => onWindowLost(), RECOVERY_DELAY_MS);
      }
    }, POLL_MS);

    return () => {
      clearInterval(poll);
      // A recovery still waiting must not fire after unmount or for a former output.
      clearTimeout(recovery);
    };
  }, [outputId, outputName, portalWindowRef]);
}
