/*
 * Writes the timeline to disk over the `window.timelineAPI` bridge and asks it for backups. Saving
 * and clearing meet in `write`, which throws until the saved timeline has been loaded, so an
 * unloaded store cannot overwrite it. Their errors are logged and passed on, while
 * `flushPendingSaves` just logs them. Without a bridge, an operation that reaches it is skipped
 * with a warning.
 */
import type { TimelineReply } from '@shared/bridge/timeline';
import { emptyTimeline, serializeTimeline, type TimelineV3 } from '@shared/timeline/timeline';
import {
  isSavedTimelineLoaded,
  reopenSavedTimelineIfOwed,
  SavedTimelineNotLoadedError,
} from '../savedTimelineLatch';
import { log, type TimelineContext } from '../timelineContext';

export interface PersistenceActions {
  /** Writes the whole timeline to disk. Rejects on failure. */
  saveTempSlides(): Promise<void>;
  /** Empties the saved timeline and leaves the slice as it is. Rejects on failure. */
  clearTempSlides(): Promise<void>;
  /** Asks for a backup of what was last saved. Never rejects. */
  flushPendingSaves(): Promise<void>;
}

/**
 * Both must be empty: slides without any entry in the order still count as content.
 */
const isEmpty = ({ timelineOrder, slides }: TimelineV3) => timelineOrder.length === 0 && slides.size === 0;

export function createPersistenceActions({ current }: TimelineContext): PersistenceActions {
  return {
    async saveTempSlides() {
      try {
        // The state is read again after this wait, since it may have changed. An empty timeline
        // that was never loaded is then skipped quietly, while one with content goes on to `write`
        // and fails there if loading is still owed.
        if (!isEmpty(current())) await reopenSavedTimelineIfOwed();

        if (isEmpty(current()) && !isSavedTimelineLoaded())
          log.debug('Save skipped: the saved timeline has not been loaded yet');
        else await write(current(), 'save');
      } catch (error) {
        log.error('Failed to save temp slides', error);
        throw error;
      }
    },

    async clearTempSlides() {
      try {
        await write(emptyTimeline(), 'clear');
      } catch (error) {
        log.error('Failed to clear temp slides', error);
        throw error;
      }
    },

    async flushPendingSaves() {
      try {
        if (hasBridge('flush')) expectSuccess(await window.timelineAPI.checkpoint(), 'Timeline checkpoint');
      } catch (error) {
        log.error('Failed to flush pending saves', error);
      }
    },
  };
}

async function write(timeline: TimelineV3, operation: 'save' | 'clear'): Promise<void> {
  if (!hasBridge(operation)) return;
  // Checked after the bridge, so that without a bridge the call resolves and does not reject.
  if (!isSavedTimelineLoaded()) throw new SavedTimelineNotLoadedError(operation);

  expectSuccess(await window.timelineAPI.saveTimeline(serializeTimeline(timeline)), `Timeline ${operation}`);
}

function hasBridge(operation: string): boolean {
  if (!window.timelineAPI) log.warn(`The timeline bridge is not available; the ${operation} is skipped`);
  return Boolean(window.timelineAPI);
}

/**
 * The bridge can report a failure in its reply without rejecting. Throwing here sends both kinds
 * into the same `catch` of the caller.
 */
function expectSuccess(reply: TimelineReply, label: string): void {
  if (!reply.success) throw new Error(`${label} failed: ${reply.error}`);
}
