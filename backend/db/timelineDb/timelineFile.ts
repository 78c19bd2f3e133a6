import { createLogger } from '@backend/utils/logger';
import { type Connection, hasTable, openWalConnection } from '../sqliteSafety/connection';
import { openWithRecovery } from '../sqliteSafety/openWithRecovery';
import { TIMELINE_RECOVERY } from '../sqliteSafety/recoveryPolicy';
import { type SqliteFileSet, sqliteFiles } from '../sqliteSafety/sqliteFiles';

const logger = createLogger('TimelineDB');

export interface TimelineContents {
  /** Rows: groups, children and top-level slides together. */
  itemCount: number;
  /** Read from inside the file, since its modification time moves only when the log is folded. */
  savedAt?: string;
}

export function timelineFiles(dir: string): SqliteFileSet {
  return sqliteFiles(dir, 'timeline.db', 'timeline.bak');
}

export function openTimelineConnection(path: string): Connection {
  // Every save frees every page; zeroing them keeps superseded licensed text from lingering there.
  return openWalConnection(path, ['foreign_keys = ON', 'secure_delete = ON']);
}

/** Opens the file, from its newest usable backup when it is damaged or lost. */
export function openTimelineDb(files: SqliteFileSet, { fullCheck }: { fullCheck: boolean }) {
  const { db, outcome, restored } = openWithRecovery({
    files,
    check: fullCheck ? 'full' : 'schema',
    policy: TIMELINE_RECOVERY,
    openConnection: openTimelineConnection,
    inspectBackup: inspectTimelineBackup,
    isLost: (opened) => isNeverSavedAndEmpty(readTimelineContents(opened)),
  });

  if (restored) {
    logger.warn('Timeline restored from backup', {
      generation: restored.generation,
      itemCount: restored.contents.itemCount,
    });
  }
  return { db, outcome };
}

export function readMetadataValue(db: Connection, key: string): string | null | undefined {
  if (!hasTable(db, 'timeline_metadata')) return undefined;
  return db
    .prepare<[string], string | null>('SELECT value FROM timeline_metadata WHERE key = ?')
    .pluck()
    .get(key);
}

export function readTimelineContents(db: Connection): TimelineContents {
  const itemCount = hasTable(db, 'timeline_items')
    ? Number(db.prepare('SELECT COUNT(*) FROM timeline_items').pluck().get())
    : 0;

  const stamp = /^(\d{4}-\d\d-\d\d)[ T](\d\d:\d\d:\d\d(?:\.\d+)?)/.exec(
    readMetadataValue(db, 'last_saved_at') ?? '',
  );
  return stamp ? { itemCount, savedAt: `${stamp[1]}T${stamp[2]}Z` } : { itemCount };
}

/** True of a file that was just created. A service that the operator emptied has a recorded save. */
export function isNeverSavedAndEmpty({ itemCount, savedAt }: TimelineContents): boolean {
  return itemCount === 0 && savedAt === undefined;
}

export function inspectTimelineBackup(probe: Connection): TimelineContents | null {
  const contents = readTimelineContents(probe);
  return isNeverSavedAndEmpty(contents) ? null : contents;
}
