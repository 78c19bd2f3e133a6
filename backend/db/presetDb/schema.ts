/*
 * Creates the preset database or upgrades it, along one path for new and old files alike.
 * `migrateSchema` compares the highest recorded version with the current one and, if it is lower,
 * runs every step in a single transaction: base tables, added columns, indexes, search indexes,
 * then values filled in from the preset documents. The steps check for what is already there or
 * make it anew, so they can run on a file of any earlier version. Their order matters, as later
 * ones use columns made by earlier ones.
 */
import type { Connection } from '../sqliteSafety/connection';
import type { PresetFiles } from './PresetFiles';
import { log } from './presetLog';

/**
 * Must be raised with any change to the schema below, since a file already at this version skips
 * every step.
 */
const SCHEMA_VERSION = 13;

/**
 * A column added here would reach new files only, because an existing table is left as it is. New
 * columns belong in `ADDED_COLUMNS`.
 */
const TABLES = `
  CREATE TABLE IF NOT EXISTS presets (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    description TEXT,
    file_path TEXT NOT NULL,
    thumbnail_path TEXT,
    type TEXT DEFAULT 'unknown' CHECK (type IN ('verse', 'song', 'slide', 'confidence', 'unknown')),
    category TEXT,
    color_label TEXT,
    created_at INTEGER NOT NULL,
    modified_at INTEGER NOT NULL,
    deleted_at INTEGER,
    last_used INTEGER,
    is_deleted INTEGER DEFAULT 0,
    purge_after INTEGER,
    use_count INTEGER DEFAULT 0,
    search_text TEXT
  );

  CREATE TABLE IF NOT EXISTS preset_groups (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    color TEXT DEFAULT '#3B82F6',
    icon TEXT DEFAULT 'folder',
    parent_id TEXT REFERENCES preset_groups(id) ON DELETE CASCADE,
    position INTEGER DEFAULT 0,
    created_at INTEGER NOT NULL,
    modified_at INTEGER NOT NULL,
    UNIQUE (name, parent_id)
  );

  CREATE TABLE IF NOT EXISTS preset_group_members (
    preset_id TEXT REFERENCES presets(id) ON DELETE CASCADE,
    group_id TEXT REFERENCES preset_groups(id) ON DELETE CASCADE,
    added_at INTEGER NOT NULL,
    PRIMARY KEY (preset_id, group_id)
  );

  CREATE TABLE IF NOT EXISTS preset_packs (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    description TEXT,
    author TEXT,
    version TEXT DEFAULT '1.0.0',
    tokens_json TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL,
    is_builtin INTEGER DEFAULT 0,
    file_path TEXT,
    file_hash TEXT,
    search_text TEXT
  );`;

/** Columns that later versions brought, in their order. A new file gets them the same way. */
const ADDED_COLUMNS = [
  ['presets', 'target_type', 'TEXT'],
  ['presets', 'store_id', 'TEXT'],
  ['presets', 'store_version', 'INTEGER'],
  ['presets', 'store_content_hash', 'TEXT'],
  ['presets', 'store_status', 'TEXT'],
  ['preset_packs', 'content_type', 'TEXT'],
  ['preset_packs', 'source_variant_id', 'TEXT'],
  ['preset_packs', 'variants_json', 'TEXT'],
  ['presets', 'is_file_lost', 'INTEGER'],
  ['presets', 'shared_id', 'TEXT'],
] as const;

/**
 * Run after the missing columns are added, since some of these cover columns that the base tables
 * lack, such as target_type and store_id.
 */
const INDEXES = `
  CREATE INDEX IF NOT EXISTS idx_presets_deleted ON presets(is_deleted);
  CREATE INDEX IF NOT EXISTS idx_presets_type ON presets(type);
  CREATE INDEX IF NOT EXISTS idx_presets_category ON presets(category);
  CREATE INDEX IF NOT EXISTS idx_presets_modified ON presets(modified_at DESC);
  CREATE INDEX IF NOT EXISTS idx_presets_name ON presets(name COLLATE NOCASE);
  CREATE INDEX IF NOT EXISTS idx_presets_purge ON presets(purge_after) WHERE purge_after IS NOT NULL;
  CREATE INDEX IF NOT EXISTS idx_presets_target_type ON presets(target_type);
  CREATE INDEX IF NOT EXISTS idx_presets_store_id ON presets(store_id);
  CREATE INDEX IF NOT EXISTS idx_groups_parent ON preset_groups(parent_id);
  CREATE INDEX IF NOT EXISTS idx_group_members_group ON preset_group_members(group_id);
  CREATE INDEX IF NOT EXISTS idx_group_members_preset ON preset_group_members(preset_id);
  CREATE INDEX IF NOT EXISTS idx_preset_packs_author ON preset_packs(author);
  CREATE INDEX IF NOT EXISTS idx_preset_packs_builtin ON preset_packs(is_builtin);
  CREATE INDEX IF NOT EXISTS idx_preset_packs_updated ON preset_packs(updated_at);`;

/**
 * A search index over a table, with its triggers made anew and its content rebuilt. An entry is only
 * ever removed by the "delete" command with the old values; a plain update or delete corrupts the index.
 */
function searchIndexSql(table: string, columns: string[]): string {
  const index = `${table}_fts`;
  const names = columns.join(', ');
  const valuesOf = (row: string) => columns.map((column) => `${row}.${column}`).join(', ');
  // The id is carried in the index but not searched, so typed words do not match ids.
  const declared = columns.map((column) => (column === 'id' ? 'id UNINDEXED' : column)).join(', ');
  // The shared rowid is what lets a search hit lead back to its row in the table.
  const add = `INSERT INTO ${index}(rowid, ${names}) VALUES (new.rowid, ${valuesOf('new')});`;
  const remove = `INSERT INTO ${index}(${index}, rowid, ${names}) VALUES ('delete', old.rowid, ${valuesOf('old')});`;
  // The keys serve both as trigger event and as name suffix, giving for example
  // presets_fts_update. An update must take out the old entry before it adds the new one.
  const triggers = Object.entries({ insert: add, update: remove + add, delete: remove }).map(
    ([event, body]) => `
      DROP TRIGGER IF EXISTS ${index}_${event};
      CREATE TRIGGER ${index}_${event} AFTER ${event} ON ${table} BEGIN ${body} END;`,
  );

  // The index keeps no text of its own but refers to the table, so rows that were there before the
  // triggers become searchable only through the closing rebuild.
  return `
    CREATE VIRTUAL TABLE IF NOT EXISTS ${index} USING fts5(${declared}, content='${table}', content_rowid='rowid');
    ${triggers.join('')}
    INSERT INTO ${index}(${index}) VALUES ('rebuild');`;
}

function addMissingColumns(db: Connection): void {
  const hasColumn = db.prepare('SELECT 1 FROM pragma_table_info(?) WHERE name = ?');

  for (const [table, column, type] of ADDED_COLUMNS) {
    if (!hasColumn.get(table, column)) db.exec(`ALTER TABLE ${table} ADD COLUMN ${column} ${type}`);
  }
}

/**
 * Reads only the documents of confidence presets that lack the value. Where the document cannot be
 * read or holds no text there, the row keeps its NULL.
 */
function backfillTargetTypes(db: Connection, files: PresetFiles): void {
  const rows = db
    .prepare<[], { id: string }>(
      "SELECT id FROM presets WHERE category = 'confidence' AND target_type IS NULL",
    )
    .all();

  for (const { id } of rows) {
    const targetType = files.loadPresetFile(id)?.targetType;
    if (typeof targetType === 'string')
      db.prepare('UPDATE presets SET target_type = ? WHERE id = ?').run(targetType, id);
  }
}

/**
 * Reads the document of every preset that has no store id, trashed ones included, and replaces a
 * value already in the row with the one in the file. A document without a text value leaves the
 * row unchanged.
 */
function backfillSharedIds(db: Connection, files: PresetFiles): void {
  const ids = db.prepare<[], string>('SELECT id FROM presets WHERE store_id IS NULL').pluck().all();

  for (const id of ids) {
    const sharedId = files.loadPresetFile(id)?.sharedId;
    if (typeof sharedId === 'string')
      db.prepare('UPDATE presets SET shared_id = ? WHERE id = ?').run(sharedId, id);
  }
}

/** Brings a file of any older version up to date, and tells whether there was anything to do. */
export function migrateSchema(db: Connection, files: PresetFiles): boolean {
  // Made outside the transaction, because the version query below needs the table even in a new
  // file.
  db.exec(
    'CREATE TABLE IF NOT EXISTS schema_version (version INTEGER PRIMARY KEY, applied_at INTEGER NOT NULL, description TEXT)',
  );
  // The maximum over an empty table is NULL, so a new file counts as version 0.
  const version = db.prepare<[], number | null>('SELECT MAX(version) FROM schema_version').pluck().get() ?? 0;
  // A file with a higher version than this code knows is also left as it is.
  if (version >= SCHEMA_VERSION) return false;

  // If any step throws, everything is rolled back, the version row included, and the next launch
  // starts again from the old version.
  db.transaction(() => {
    db.exec(TABLES);
    addMissingColumns(db);
    db.exec(INDEXES);
    db.exec(searchIndexSql('presets', ['id', 'name', 'description', 'search_text']));
    db.exec(searchIndexSql('preset_packs', ['name', 'description', 'author']));
    backfillTargetTypes(db, files);
    backfillSharedIds(db, files);
    // Each upgrade adds a row and keeps the earlier ones, which is why the version is read as a
    // maximum.
    db.prepare('INSERT INTO schema_version VALUES (?, ?, ?)').run(
      SCHEMA_VERSION,
      Date.now(),
      'Presets are found by the ids of other computers',
    );
  })();

  log.info(`Schema migrated from version ${version} to ${SCHEMA_VERSION}`);
  // Also true for a newly created file, which passes through the same steps.
  return true;
}
