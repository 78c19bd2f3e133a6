/*
 * Guards the order in which the page starts up: idle, checking-crash, loading-timeline, ready.
 * Each step forward goes through advance, which needs the status just before it, while a failure
 * or a reset is accepted from everywhere. The reset is also registered with the other slices'
 * resets.
 */
import { createRendererLogger } from '@/utils/logger';
import { slicePatcher } from '../slicePatcher';
import { registerSliceReset } from '../sliceResets';
import type { GetState, SetState } from '../unifiedState';

type InitStatus = 'idle' | 'checking-crash' | 'loading-timeline' | 'ready' | 'error';

interface InitMetadata {
  loadedSlideCount: number;
  /** When the work that was brought back after a crash had been saved. */
  recoveryTimestamp?: string;
  /** The page itself had crashed, and was loaded again. */
  hasPageDied?: boolean;
  /** The next key shows the slide that was on the screens before a crash. */
  isPositionBack?: boolean;
  hydrationTimeMs: number;
}

export interface InitSlice {
  status: InitStatus;
  error?: Error;
  metadata?: InitMetadata;
  startCrashCheck(): void;
  startTimelineLoad(): void;
  completeInit(metadata?: InitMetadata): void;
  failInit(error: Error): void;
  reset(): void;
}

const logger = createRendererLogger('InitSlice');

export function createInitSlice(set: SetState, get: GetState): InitSlice {
  const patch = slicePatcher(set, 'init');

  // A call out of turn only logs a warning and leaves the state alone: completeInit during
  // checking-crash does not reach ready.
  function advance(from: InitStatus, to: InitStatus, action: string, metadata?: InitMetadata): void {
    const { status } = get().init;
    if (status !== from) {
      logger.warn(`[Init] Cannot ${action} from status: ${status}`);
      return;
    }

    logger.info(`[Init] ${from} → ${to}`);
    // Every step forward clears the error and replaces the metadata, which only completeInit
    // passes.
    patch({ status: to, error: undefined, metadata });
  }

  function reset(): void {
    logger.info('[Init] Reset to idle');
    patch({ status: 'idle', error: undefined, metadata: undefined });
  }
  registerSliceReset(reset);

  return {
    status: 'idle',
    startCrashCheck: () => advance('idle', 'checking-crash', 'start crash check'),
    startTimelineLoad: () => advance('checking-crash', 'loading-timeline', 'load timeline'),
    completeInit: (metadata) => advance('loading-timeline', 'ready', 'complete init', metadata),

    // No step forward starts from error, so after a failure the start-up can begin again only
    // through reset.
    failInit(error) {
      logger.error(`[Init] ${get().init.status} → error:`, error);
      patch({ status: 'error', error });
    },

    reset,
  };
}
