/*
 * Brings the media tables to their present shape, whether the database is new or old. The first
 * tables are created where missing, then each later column that `media` lacks is added, so running
 * it again changes nothing.
 */
import type { Connection } from '@backend/db/sqliteSafety/connection';

/** Columns that an older `media` table may lack. Each default is right for a row written before it existed. */
const LATER_COLUMNS = {
  broken: 'INTEGER NOT NULL DEFAULT 0',
  origin: "TEXT DEFAULT 'user'",
  video_width: 'INTEGER',
  video_height: 'INTEGER',
  video_fps: 'REAL',
  video_codec: 'TEXT',
  audio_codec: 'TEXT',
  duration_ms: 'INTEGER',
  normalize_state: 'TEXT',
  proxy_rel_path: 'TEXT',
  alpha: 'INTEGER',
  derived_from_media_id: 'TEXT',
  derived_recipe: 'TEXT',
  derived_local_only: 'INTEGER',
  was_in_cloud: 'INTEGER NOT NULL DEFAULT 0',
};

/**
 * An existing table is skipped whole, so a column added here would never reach older databases; it
 * belongs in `LATER_COLUMNS`.
 */
const FIRST_TABLES = `
  CREATE TABLE IF NOT EXISTS media (
    id TEXT PRIMARY KEY,
    sha256 TEXT,
    type TEXT NOT NULL,
    name TEXT NOT NULL,
    ext TEXT NOT NULL,
    rel_path TEXT NOT NULL,
    thumb_rel_path TEXT,
    bytes INTEGER NOT NULL,
    added_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL,
    rotation INTEGER,
    aspect_behavior TEXT
  );
  CREATE INDEX IF NOT EXISTS idx_media_added_at ON media (added_at);
  CREATE TABLE IF NOT EXISTS media_meta (key TEXT PRIMARY KEY, value TEXT);
  CREATE TABLE IF NOT EXISTS media_folders (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    parent_id TEXT NULL,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS media_folder_placements (media_key TEXT PRIMARY KEY, folder_id TEXT NOT NULL);
`;

/** Needs no version number: the list of columns says which steps are still owed. */
export function createMediaTables(db: Connection): void {
  // One transaction, so a failure between two columns leaves no half-changed table.
  db.transaction(() => {
    db.exec(FIRST_TABLES);

    // Read after the tables are created, so a new `media` table gets its later columns by the same
    // route as an old one.
    const present = db.prepare("SELECT name FROM pragma_table_info('media')").pluck().all();
    for (const [column, declaration] of Object.entries(LATER_COLUMNS)) {
      if (!present.includes(column)) db.exec(`ALTER TABLE media ADD COLUMN ${column} ${declaration}`);
    }
  })();
}
