/*
 * Brings an open timeline database to the table layout that the row code expects, whatever release
 * wrote the file. The base tables come first, then four steps in a fixed order, each in its own
 * transaction. The column and table steps look at what the file really holds, and the backfill
 * looks for its own marker, so none of them is chosen by the stored version number. That number is
 * only raised along the way and logged.
 */
import { createLogger } from '@backend/utils/logger';
import { SCRIPTURE_DATE_BACKFILL_KEY, stampTimelineRowMetadata } from '../licensedText/slideText';
import { type Connection, hasTable } from '../sqliteSafety/connection';
import { readMetadataValue } from './timelineFile';
import { readSlideRows } from './timelineRows';

const logger = createLogger('TimelineDB');

// Creating a table that exists changes nothing in it, so a new column also needs a migration step.
const SCHEMA = `
  CREATE TABLE IF NOT EXISTS timeline_items (
    id TEXT PRIMARY KEY,
    type TEXT NOT NULL,
    parent_id TEXT,
    position INTEGER NOT NULL,
    title TEXT,
    content TEXT,
    thumbnail_url TEXT,
    original_type TEXT,
    kind TEXT,
    is_expanded BOOLEAN DEFAULT FALSE,
    render_children BOOLEAN DEFAULT TRUE,
    animation_phase TEXT DEFAULT 'collapsed',
    preset_id TEXT,
    preset_data TEXT,
    variant_slot TEXT,
    resolved_preset_id TEXT,
    version TEXT,
    ref TEXT,
    song_id TEXT,
    song_metadata TEXT,
    font_calculation TEXT,
    loop_settings TEXT,
    rel_path TEXT,
    media_id TEXT,
    media_type TEXT,
    aspect_behavior TEXT,
    loop_video BOOLEAN DEFAULT FALSE,
    overrides TEXT,
    total_slides INTEGER,
    metadata TEXT,
    created_at TEXT DEFAULT (datetime('now')),
    updated_at TEXT DEFAULT (datetime('now'))
  );
  CREATE INDEX IF NOT EXISTS idx_timeline_parent ON timeline_items (parent_id);
  CREATE INDEX IF NOT EXISTS idx_timeline_position ON timeline_items (position);

  CREATE TABLE IF NOT EXISTS timeline_metadata (
    key TEXT PRIMARY KEY,
    value TEXT,
    updated_at TEXT DEFAULT (datetime('now'))
  );
  INSERT OR IGNORE INTO timeline_metadata (key, value) VALUES ('schema_version', '1.0'), ('last_saved_at', NULL);
`;

/**
 * These definitions reach only a file whose table lacks the column. A new file gets its columns
 * from SCHEMA, so a column added here has to be in both places.
 */
const V2_COLUMNS = {
  animation_phase:
    "TEXT DEFAULT 'collapsed' CHECK (animation_phase IN ('collapsed', 'expanded', 'expanding', 'collapsing'))",
  total_slides: 'INTEGER',
  media_type: "TEXT CHECK (media_type IN ('photo', 'video', NULL))",
  overrides: 'TEXT',
  original_type: 'TEXT',
};

/** Runs at every open and after a restore. A step whose work is done changes nothing. */
export function bringSchemaUpToDate(db: Connection): void {
  // Must come first: the steps below alter `timeline_items` and update the `schema_version` row,
  // and both exist for certain only after this. INSERT OR IGNORE leaves the version and save time
  // of an older file as they were.
  db.exec(SCHEMA);
  logger.info(
    `Checking database schema (current version: ${readMetadataValue(db, 'schema_version') ?? '1.0'})...`,
  );

  // A step that throws is rolled back alone. Earlier steps stay committed, later ones do not run,
  // and the error goes up to the caller.
  for (const step of [migrateToV2, migrateToV4, migrateToV5, backfillScriptureFetchedAt]) {
    db.transaction(step)(db);
  }
}

function migrateToV2(db: Connection): void {
  for (const [column, definition] of Object.entries(V2_COLUMNS)) addMissingColumn(db, column, definition);
  raiseSchemaVersion(db, '2.0');
}

function migrateToV4(db: Connection): void {
  // The table itself is the marker: once it is dropped, this step returns here at every later
  // open.
  if (!hasTable(db, 'sync_queue')) return;

  db.exec(`
    DROP TRIGGER IF EXISTS track_insert;
    DROP TRIGGER IF EXISTS track_update;
    DROP TRIGGER IF EXISTS track_delete;
    DROP TABLE sync_queue;
  `);
  raiseSchemaVersion(db, '4.0');
}

function migrateToV5(db: Connection): void {
  if (addMissingColumn(db, 'media_id', 'TEXT')) raiseSchemaVersion(db, '5.0');
}

/** Older releases stored licensed verses without a date, and an undated verse counts as expired. */
function backfillScriptureFetchedAt(db: Connection): void {
  // Only a missing key means that the work is still to do; `undefined` is not the same as a stored
  // NULL.
  if (readMetadataValue(db, SCRIPTURE_DATE_BACKFILL_KEY) !== undefined) return;

  const now = new Date().toISOString();
  const update = db.prepare('UPDATE timeline_items SET metadata = ? WHERE id = ?');
  let dated = 0;
  for (const row of readSlideRows(db)) {
    const metadata = stampTimelineRowMetadata(row, now);
    if (metadata) dated += update.run(metadata, row.id).changes;
  }

  // Written in the same transaction as the dates, so a failure halfway leaves no marker and the
  // next open starts again. It is written even when no row needed a date.
  db.prepare("INSERT INTO timeline_metadata (key, value) VALUES (?, 'done')").run(
    SCRIPTURE_DATE_BACKFILL_KEY,
  );
  if (dated > 0) logger.info('Dated stored online verses', { dated });
}

function addMissingColumn(db: Connection, column: string, definition: string): boolean {
  const exists = db.prepare("SELECT 1 FROM pragma_table_info('timeline_items') WHERE name = ?").get(column);
  // ALTER TABLE takes no bound parameters, so name and definition are pasted into the SQL. Both
  // must stay constants of the program.
  if (!exists) db.exec(`ALTER TABLE timeline_items ADD COLUMN ${column} ${definition}`);
  return !exists;
}

function raiseSchemaVersion(db: Connection, version: string): void {
  // The comparison keeps the version from falling: a file at '5.0' stays there when the first step
  // offers '2.0'. It compares text, in which '10.0' would sort before '2.0'.
  db.prepare(
    `UPDATE timeline_metadata SET value = @version, updated_at = datetime('now')
     WHERE key = 'schema_version' AND value < @version`,
  ).run({ version });
}
