/*
 * Saves, loads, checkpoints and restores the timeline for the page, and reports whether the last
 * run crashed. Requests that need the database go through withDatabase, which fetches the instance
 * and turns a throw into a failure reply. Timelines cross the bridge in serialized form, so save
 * deserializes and readSaved serializes. The requests that write the timeline or make a checkpoint
 * are limited to the main window.
 */
import {
  DATABASE_UNAVAILABLE,
  type SavedTimeline,
  type TimelineFailure,
  type TimelineReply,
  timelineChannels,
} from '@shared/bridge/timeline';
import { deserializeTimeline, type SerializedTimeline, serializeTimeline } from '@shared/timeline/timeline';
import { errorFields, errorMessage } from '@shared/utils/errorName';
import {
  acknowledgeOpenOutcomes,
  pendingLibraryOpenOutcomes,
  pendingOpenOutcome,
} from '../../db/sqliteSafety/openOutcomes';
import { existingBackupPaths } from '../../db/sqliteSafety/sqliteFiles';
import { TimelineDatabase } from '../../db/timelineDb/TimelineDatabase';
import { timelineFiles } from '../../db/timelineDb/timelineFile';
import type { CrashReporter } from '../../lifecycle/crash/CrashReporter';
import { notifyTimelineSaved } from '../../services/sync/notifyTimelineSaved';
import { getAppPaths } from '../../utils/appPaths';
import { createLogger } from '../../utils/logger';
import { BaseHandler } from '../BaseHandler';
import { MAIN_WINDOW_ONLY } from '../handlerEntry';

const logger = createLogger('TimelineHandler');

/** The page's way to the saved timeline. Building it opens nothing. */
export class TimelineHandler extends BaseHandler {
  constructor(
    private readonly crashReporter: Pick<CrashReporter, 'getLastCrashReport' | 'markCrashHandled'>,
  ) {
    super();
  }

  getName() {
    return 'TimelineHandler';
  }

  getHandlers() {
    const channels = timelineChannels;
    // In loadTimeline the library outcomes are added after the spread, so they reach the page even
    // when the timeline database cannot be opened and the rest of the reply is a failure.
    return [
      this.wrapHandler(
        channels.saveTimeline,
        (_event, timeline) => withDatabase((db) => save(db, timeline)),
        MAIN_WINDOW_ONLY,
      ),
      this.wrapHandler(channels.loadTimeline, () => ({
        ...withDatabase(load),
        libraryOpenOutcomes: pendingLibraryOpenOutcomes(),
      })),
      this.wrapHandler(channels.hasData, () =>
        withDatabase((db) => ({ success: true as const, hasData: db.hasTimeline() })),
      ),
      this.wrapHandler(
        channels.checkpoint,
        () => withDatabase((db) => db.createCheckpoint()),
        MAIN_WINDOW_ONLY,
      ),
      this.wrapHandler(channels.restoreCheckpoint, () => withDatabase(restore), MAIN_WINDOW_ONLY),
      this.wrapHandler(channels.acknowledgeOpenOutcome, () => {
        acknowledgeOpenOutcomes();
        return this.success();
      }),
      this.wrapHandler(channels.getCrashStatus, () => this.getCrashStatus()),
      this.wrapHandler(channels.markCrashHandled, () => {
        this.crashReporter.markCrashHandled();
        return this.success();
      }),
    ];
  }

  /**
   * Looks for backup files on disk instead of going through withDatabase, so the page can learn
   * that a checkpoint exists even when the database does not open. Without a crash report, crashed
   * is false and previousVersion undefined.
   */
  private getCrashStatus() {
    const report = this.crashReporter.getLastCrashReport();
    return this.success({
      crashed: report?.detected ?? false,
      previousVersion: report?.previousVersion,
      checkpointExists: existingBackupPaths(timelineFiles(getAppPaths().userData)).length > 0,
    });
  }
}

/** Opens the database on use, so the first call after a lock is gone succeeds. */
function withDatabase<Reply>(work: (db: TimelineDatabase) => Reply): Reply | TimelineFailure {
  // Opening and working have separate try blocks so that only a failure to open carries the
  // DATABASE_UNAVAILABLE reason. An error in the work itself is logged and returned with its
  // message alone.
  let db: TimelineDatabase;
  try {
    db = TimelineDatabase.getInstance();
  } catch (error) {
    return { success: false, error: errorMessage(error), reason: DATABASE_UNAVAILABLE };
  }

  try {
    // The work must be synchronous: a promise returned from here would reject after this try block
    // has been left, and its error would miss the catch.
    return work(db);
  } catch (error) {
    logger.error('Timeline request failed', errorFields(error));
    return { success: false, error: errorMessage(error) };
  }
}

function save(db: TimelineDatabase, serialized: SerializedTimeline): TimelineReply<{ elapsedMs: number }> {
  // Deserializing comes first, so a timeline that cannot be read throws before the database is
  // touched. It also stays outside the measured time, which covers saveTimeline alone.
  const timeline = deserializeTimeline(serialized);
  const startedAt = Date.now();
  db.saveTimeline(timeline);
  const elapsedMs = Date.now() - startedAt;

  logger.info('Timeline saved', { entries: timeline.timelineOrder.length, elapsedMs });
  // Comes after the write, so a save that throws announces nothing.
  notifyTimelineSaved();
  return { success: true, elapsedMs };
}

function load(db: TimelineDatabase) {
  return { success: true as const, ...readSaved(db), openOutcome: pendingOpenOutcome('timeline') };
}

function restore(db: TimelineDatabase): TimelineReply<SavedTimeline> {
  // A failed restore is passed on as it is. After a successful one the timeline is read again, so
  // the page gets the restored content in the same reply and needs no second request.
  const result = db.restoreFromCheckpoint();
  return result.success ? { success: true, ...readSaved(db) } : result;
}

function readSaved(db: TimelineDatabase): SavedTimeline {
  const timeline = db.loadTimeline();
  return {
    ...serializeTimeline(timeline),
    itemCount: timeline.timelineOrder.length,
    savedAt: db.getContents().savedAt,
  };
}
