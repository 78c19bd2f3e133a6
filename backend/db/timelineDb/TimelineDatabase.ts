import { getAppPaths } from '@backend/utils/appPaths';
import { createLogger } from '@backend/utils/logger';
import type { LicensedTextRemovalPolicy } from '@shared/bible/removalPolicy';
import type { CheckpointReply } from '@shared/bridge/timeline';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { errorCode, errorFields, errorMessage } from '@shared/utils/errorName';
import type { Connection } from '../sqliteSafety/connection';
import { editKeptCopiesOrDelete } from '../sqliteSafety/keptCopies';
import { recordOpenOutcome } from '../sqliteSafety/openOutcomes';
import type { SqliteFileSet } from '../sqliteSafety/sqliteFiles';
import {
  backupFileExists,
  foldWalIntoMainFile,
  type RestoreResult,
  readNewestBackupSavedAt,
  restoreFromCheckpoint,
  writeBackup,
} from './checkpoints';
import { bringSchemaUpToDate } from './schema';
import { openTimelineDb, readTimelineContents, type TimelineContents, timelineFiles } from './timelineFile';
import { loadTimeline, removeLicensedTextRows, saveTimeline } from './timelineRows';

const logger = createLogger('TimelineDB');

/**
 * The one owner of `timeline.db`. Every write passes through its connection, which is why equal readings
 * of SQLite's change counter prove that the backup is still current.
 */
export class TimelineDatabase {
  private static instance: TimelineDatabase | null = null;
  /** An unclean quit was reported, and no open has succeeded since. */
  private static fullCheckPending = false;

  /** The file was damaged or lost, so this service may be older than what was last saved. */
  readonly isRecovered: boolean;
  private db: Connection;
  private changesAtOpen: number | undefined;
  /** The change counter when the newest backup was known to match the file. */
  private checkpointedAtChanges: number | undefined;

  /** Opens the file when needed, so a database that was locked at start-up opens once it is free. */
  static getInstance(crashDetected = false): TimelineDatabase {
    TimelineDatabase.fullCheckPending ||= crashDetected;
    if (TimelineDatabase.instance?.isHealthy()) return TimelineDatabase.instance;

    TimelineDatabase.instance?.close();
    TimelineDatabase.instance = new TimelineDatabase(
      timelineFiles(getAppPaths().userData),
      TimelineDatabase.fullCheckPending,
    );
    TimelineDatabase.fullCheckPending = false;
    return TimelineDatabase.instance;
  }

  /** Never opens: for timers and the quit, which must not retry a failed open. */
  static peekInstance(): TimelineDatabase | null {
    return TimelineDatabase.instance;
  }

  private constructor(
    private readonly files: SqliteFileSet,
    crashDetected: boolean,
  ) {
    const { db, outcome } = openTimelineDb(files, { fullCheck: crashDetected });
    this.db = db;
    this.isRecovered = outcome === 'restored-from-backup' || outcome === 'started-empty';

    recordOpenOutcome('timeline', outcome);
    if (outcome !== 'opened')
      logger.warn('Timeline database opened after recovery', { outcome, crashDetected });

    try {
      this.initialize();
    } catch (error) {
      db.close();
      throw error;
    }
  }

  saveTimeline(timeline: TimelineV3): void {
    saveTimeline(this.db, timeline);
  }

  /** The last save, never the page's unsaved edits. */
  loadTimeline(): TimelineV3 {
    return loadTimeline(this.db);
  }

  hasTimeline(): boolean {
    return this.getContents().itemCount > 0;
  }

  getContents(): TimelineContents {
    return readTimelineContents(this.db);
  }

  /** Writes a new newest backup. A failure is in the result; this never throws. */
  createCheckpoint(): CheckpointReply {
    const startedAt = Date.now();
    try {
      const walFolded = foldWalIntoMainFile(this.db);
      const written = writeBackup(this.db, this.files);

      this.checkpointedAtChanges = walFolded ? this.readChangeCounter() : undefined;
      return { success: true, elapsedMs: Date.now() - startedAt, ...(!written && { skipped: true }) };
    } catch (error) {
      logger.error('Timeline checkpoint failed', { code: errorCode(error) });
      return { success: false, elapsedMs: Date.now() - startedAt, error: errorMessage(error) };
    }
  }

  createCheckpointIfChanged(): CheckpointReply {
    return this.isBackupCurrent() ? { success: true, skipped: true } : this.createCheckpoint();
  }

  restoreFromCheckpoint(): RestoreResult {
    const { db, result } = restoreFromCheckpoint(this.db, this.files);
    if (db !== this.db) {
      this.db = db;
      this.initialize();
    }
    return result;
  }

  /**
   * Cleans the live file and every copy that can be restored. Answers the number of rows changed in the live file.
   * A damaged file that was set aside is left alone: the operator was told that the service may be recovered from it.
   */
  removeLicensedText(policy: LicensedTextRemovalPolicy): number {
    const changed = removeLicensedTextRows(this.db, policy);
    if (changed > 0) foldWalIntoMainFile(this.db);

    editKeptCopiesOrDelete(this.files, (copy) => removeLicensedTextRows(copy, policy));
    return changed;
  }

  close(): void {
    TimelineDatabase.instance = null;
    try {
      foldWalIntoMainFile(this.db);
    } catch (error) {
      logger.error('[TimelineDB] WAL checkpoint failed on close', errorFields(error));
    }
    this.db.close();
  }

  private initialize(): void {
    this.checkpointedAtChanges = undefined;
    bringSchemaUpToDate(this.db);
    this.changesAtOpen = this.readChangeCounter();
  }

  private isHealthy(): boolean {
    try {
      this.db.prepare('SELECT 1').get();
      return true;
    } catch (error) {
      logger.error('[TimelineDB] HEALTH CHECK FAILED — connection broken', errorFields(error));
      return false;
    }
  }

  private isBackupCurrent(): boolean {
    const changes = this.readChangeCounter();
    if (changes === undefined || !backupFileExists(this.files)) return false;

    if (
      this.checkpointedAtChanges === undefined &&
      changes === this.changesAtOpen &&
      this.backupHasLastSave()
    ) {
      this.checkpointedAtChanges = changes;
    }
    return changes === this.checkpointedAtChanges;
  }

  /** Without this test, merely opening and closing the program would push older backups out. */
  private backupHasLastSave(): boolean {
    try {
      const { savedAt } = this.getContents();
      return savedAt !== undefined && savedAt === readNewestBackupSavedAt(this.files);
    } catch {
      return false;
    }
  }

  private readChangeCounter(): number | undefined {
    try {
      return this.db.prepare<[], number>('SELECT total_changes()').pluck().get();
    } catch {
      logger.warn('Timeline change counter unreadable - taking a full checkpoint');
      return undefined;
    }
  }
}
