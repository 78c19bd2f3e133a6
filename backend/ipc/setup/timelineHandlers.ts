/*
 * Opens the timeline database and keeps it checkpointed: on a timer, on a fatal exit and once more
 * at quit. The handler is registered before the open is tried, so its channels exist even when
 * that fails. Everything after the open uses peekInstance, which copes with a database that is not
 * there.
 */
import { errorFields } from '@shared/utils/errorName';
import { TimelineDatabase } from '../../db/timelineDb/TimelineDatabase';
import { createLogger } from '../../utils/logger';
import { TimelineHandler } from '../handlers/TimelineHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

const logger = createLogger('TimelineDB');

const CHECKPOINT_INTERVAL_MS = 5 * 60_000;

export function registerTimelineHandlers(registry: IPCRegistry, deps: IpcDependencies): void {
  const { crashReporter, onQuit, onFatalExit } = deps;
  registry.register(new TimelineHandler(crashReporter));

  try {
    // Passes on what the last crash report detected, or undefined when there is no report.
    TimelineDatabase.getInstance(crashReporter.getLastCrashReport()?.detected);
  } catch (error) {
    logger.error('Timeline database initialization failed:', errorFields(error));
    logger.warn('Timeline persistence will be unavailable. Data will not be saved between sessions.');
  }

  // The timer runs even after a failed open: a later request may still open the file.
  const timer = setInterval(() => {
    const checkpoint = TimelineDatabase.peekInstance()?.createCheckpointIfChanged();
    if (checkpoint?.success === false) logger.warn(`Auto-checkpoint skipped: ${checkpoint.error}`);
  }, CHECKPOINT_INTERVAL_MS);
  // Keeps this timer from holding the process open by itself.
  timer.unref();

  onFatalExit(() => TimelineDatabase.peekInstance()?.createCheckpoint());

  onQuit('timeline database', () => {
    // The timer goes first and the close comes last, because the final checkpoint needs an open
    // database.
    clearInterval(timer);

    const db = TimelineDatabase.peekInstance();
    const checkpoint = db?.createCheckpointIfChanged();
    if (checkpoint?.success) logger.info('Final checkpoint done', { skipped: checkpoint.skipped ?? false });
    else if (checkpoint) logger.warn('Final checkpoint failed', checkpoint.error);
    db?.close();
  });
}
