import type { Connection } from '@backend/db/sqliteSafety/connection';
import { createLogger } from '@backend/utils/logger';
import { CLOUD_LIBRARY_PAUSED_CODE, TIMELINE_SCHEMA_VERSION } from '@cloud/sync/limits';
import type { TimelineEntry } from '@cloud/sync/timeline';
import { openSyncDatabase, type SyncValues, syncValues } from './syncDatabase';

const logger = createLogger('timelineSyncStateDb');

const PARK_LOG_WINDOW_MS = 60_000;

/** The server's codes for a push that has to wait. The service is safe here, and nothing has failed. */
const TIMELINE_PARKED_ERROR_CODES: ReadonlySet<string> = new Set(['STORAGE_FULL', CLOUD_LIBRARY_PAUSED_CODE]);

/** What this computer remembers of its seat in the cloud. */
export interface SeatRecord {
  /** Whose seat all of this is about. Null before the first start, and in a file without these keys. */
  boundTeamId: string | null;
  boundSeatId: string | null;
  /** The seat's revision at the last manifest that was dealt with, or the last accepted push. */
  lastSeenSeatRevision: number;
  /** The cloud entry that the working service belongs to, and its revision: the base of the next push. */
  currentTimelineId: string | null;
  currentRevision: number;
  /** Of the service last accepted from here or taken from the cloud. Saving the same again sends nothing. */
  lastPushedContentHash: string | null;
  /** The same of the seat before, whose service stays on this computer until this seat has one. */
  earlierSeatContentHash: string | null;
  /** Of what was sent since the last agreement with the cloud, which may have taken it though no answer came. */
  unansweredHashes: readonly string[];
  manifestEtag: string | null;
  lastPullAt: number | null;
  /** A short code, never a message. Null once a later push or pull succeeds. */
  lastError: string | null;
  /** When the service was last saved, until that save is queued as a push or turns out to change nothing. */
  unqueuedSaveAt: number | null;
}

type StoredEntry = Omit<TimelineEntry, 'schemaVersion' | 'hasOmittedScripture'> & {
  hasOmittedScripture: number;
};

const TABLES = `
  CREATE TABLE IF NOT EXISTS synced_timelines (
    timeline_id TEXT PRIMARY KEY,
    revision INTEGER NOT NULL,
    content_hash TEXT NOT NULL,
    service_date TEXT NOT NULL,
    title TEXT NOT NULL,
    item_count INTEGER NOT NULL,
    slide_count INTEGER NOT NULL,
    byte_size INTEGER NOT NULL,
    has_omitted_scripture INTEGER NOT NULL DEFAULT 0,
    created_at TEXT,
    updated_at TEXT,
    deleted_at TEXT
  );
  CREATE INDEX IF NOT EXISTS idx_synced_timelines_service_date ON synced_timelines (service_date);
`;

/** This computer's record of its seat, and a mirror of the seat's list of services. */
export class TimelineSyncStateDb {
  private readonly db: Connection;
  private readonly values: SyncValues;
  private readonly statements: ReturnType<typeof prepareStatements>;

  constructor(dbPath: string) {
    this.db = openSyncDatabase(dbPath);
    this.db.exec(TABLES);
    this.values = syncValues(this.db);
    this.statements = prepareStatements(this.db);
  }

  read(): SeatRecord {
    const text = (name: keyof SeatRecord) => this.values.get(storageKey(name)) || null;
    const number = (name: keyof SeatRecord) => Number(text(name));

    return {
      boundTeamId: text('boundTeamId'),
      boundSeatId: text('boundSeatId'),
      lastSeenSeatRevision: number('lastSeenSeatRevision'),
      currentTimelineId: text('currentTimelineId'),
      currentRevision: number('currentRevision'),
      lastPushedContentHash: text('lastPushedContentHash'),
      earlierSeatContentHash: text('earlierSeatContentHash'),
      unansweredHashes: text('unansweredHashes')?.split(',') ?? [],
      manifestEtag: text('manifestEtag'),
      lastPullAt: number('lastPullAt') || null,
      lastError: text('lastError'),
      unqueuedSaveAt: number('unqueuedSaveAt') || null,
    };
  }

  /** Writes all that differs or nothing, so that no crash leaves a revision beside another entry's id. */
  write(changes: Partial<SeatRecord>, entries: readonly TimelineEntry[] = []): void {
    if (changes.lastError) this.logFirstFailure(changes.lastError);

    this.db.transaction(() => {
      for (const [name, value] of Object.entries(changes)) {
        const text = String(value ?? '');
        if (this.values.get(storageKey(name)) !== text) this.values.set(storageKey(name), text);
      }
      for (const entry of entries) {
        this.statements.upsert.run({ ...entry, hasOmittedScripture: Number(entry.hasOmittedScripture) });
      }
    })();
  }

  /** Tombstones too. */
  getEntry(timelineId: string): TimelineEntry | null {
    const stored = this.statements.one.get(timelineId);
    return stored ? fromStored(stored) : null;
  }

  /** The newest service date first. */
  listLive(): TimelineEntry[] {
    return this.statements.live.all().map(fromStored);
  }

  close(): void {
    this.db.close();
  }

  /** A waiting push sets its code again with every try, so only the step into a failure is worth a line. */
  private logFirstFailure(code: string): void {
    const previous = this.read().lastError;
    const hadFailed = previous !== null && !TIMELINE_PARKED_ERROR_CODES.has(previous);
    if (hadFailed || TIMELINE_PARKED_ERROR_CODES.has(code)) return;

    logger.throttle(
      'sync.timeline_parked',
      PARK_LOG_WINDOW_MS,
      'error',
      'Cloud sync parked the service list',
      { code },
    );
  }
}

function storageKey(name: string): string {
  return `timeline.${name}`;
}

function fromStored(stored: StoredEntry): TimelineEntry {
  return {
    ...stored,
    schemaVersion: TIMELINE_SCHEMA_VERSION,
    hasOmittedScripture: stored.hasOmittedScripture === 1,
  };
}

function prepareStatements(db: Connection) {
  const select = <Params extends unknown[]>(clause: string) =>
    db.prepare<Params, StoredEntry>(
      `SELECT timeline_id AS timelineId, revision, content_hash AS contentHash, service_date AS serviceDate, title,
        item_count AS itemCount, slide_count AS slideCount, byte_size AS byteSize,
        has_omitted_scripture AS hasOmittedScripture, created_at AS createdAt, updated_at AS updatedAt,
        deleted_at AS deletedAt
       FROM synced_timelines ${clause}`,
    );

  return {
    upsert: db.prepare(
      `INSERT OR REPLACE INTO synced_timelines
       VALUES (@timelineId, @revision, @contentHash, @serviceDate, @title, @itemCount, @slideCount, @byteSize,
         @hasOmittedScripture, @createdAt, @updatedAt, @deletedAt)`,
    ),
    one: select<[string]>('WHERE timeline_id = ?'),
    live: select<[]>('WHERE deleted_at IS NULL ORDER BY service_date DESC'),
  };
}
