/*
 * Keeps the database side of the presets: it writes rows from documents, answers searches and
 * statistics, and tracks trash, use, thumbnails and store copies. A trashed row gets a deadline;
 * expiredTrashIds names the rows past it, remove deletes them, and restore or a new upsert brings
 * a row back before that. Nothing here reads or changes a preset file, so a caller that deletes or
 * restores must look after the file itself. Most changes to existing rows go through the private
 * update method, which takes a list of ids.
 */
import type { StoredPreset } from '@shared/bridge/preset';
import type { InstalledStoreCopy } from '@shared/bridge/store';
import { inferPresetType } from '@shared/presets/library/migration';
import type { PresetMetadata, PresetStats } from '@shared/presets/library/presetMetadata';
import { DAY_MS } from '@shared/utils/durations';
import { errorFields } from '@shared/utils/errorName';
import type { Connection } from '../sqliteSafety/connection';
import type { PresetFiles } from './PresetFiles';
import { warnPerPreset } from './presetLog';
import {
  mapRowToMetadata,
  type PresetRow,
  type PresetSearchFilter,
  SELECT_PRESETS,
  searchPresets,
} from './presetSearch';

/**
 * A preset trashed on 1 March can be purged from 31 March on.
 */
export const TRASH_RETENTION_MS = 30 * DAY_MS;
const SEARCH_TEXT_LENGTH = 1000;

/** What a row knows beyond its document. A value left out keeps the stored one. */
type RowExtras = Pick<PresetMetadata, 'thumbnailPath' | 'storeId' | 'storeVersion' | 'storeContentHash'>;

export interface IndexStamp {
  modifiedAt: number;
  isDeleted: boolean;
  /** At the last pass over the folder. */
  isFileLost: boolean;
}

/**
 * COALESCE keeps the stored value when the new one is null: a row with store version 3 that is
 * written again without extras still has version 3. So this statement can't clear those four
 * columns; a thumbnail path is cleared by setThumbnailPath. The file path, the creation time and
 * the use count are not in the update part and keep their first values.
 */
const UPSERT = `
  INSERT INTO presets (id, shared_id, name, description, file_path, thumbnail_path, type, category, target_type,
    created_at, modified_at, search_text, store_id, store_version, store_content_hash)
  VALUES (@id, @sharedId, @name, @description, @filePath, @thumbnailPath, @type, @category, @targetType,
    @createdAt, @now, @searchText, @storeId, @storeVersion, @storeContentHash)
  ON CONFLICT (id) DO UPDATE SET
    shared_id = excluded.shared_id, name = excluded.name, description = excluded.description, type = excluded.type,
    category = excluded.category, target_type = excluded.target_type,
    modified_at = excluded.modified_at, search_text = excluded.search_text,
    thumbnail_path = COALESCE(excluded.thumbnail_path, thumbnail_path),
    store_id = COALESCE(excluded.store_id, store_id),
    store_version = COALESCE(excluded.store_version, store_version),
    store_content_hash = COALESCE(excluded.store_content_hash, store_content_hash),
    is_deleted = 0, deleted_at = NULL, purge_after = NULL`;

/**
 * Trashed presets count only in trash_count, and their uses are left out of the total. A preset of
 * a type not named here still counts as active.
 */
const STATS = `
  SELECT
    COUNT(*) FILTER (WHERE NOT is_deleted) AS active_count,
    COUNT(*) FILTER (WHERE is_deleted) AS trash_count,
    COUNT(*) FILTER (WHERE NOT is_deleted AND type = 'verse') AS verse_count,
    COUNT(*) FILTER (WHERE NOT is_deleted AND type = 'song') AS song_count,
    COUNT(*) FILTER (WHERE NOT is_deleted AND type = 'slide') AS slide_count,
    COUNT(*) FILTER (WHERE NOT is_deleted AND type = 'confidence') AS confidence_count,
    SUM(IIF(is_deleted, 0, use_count)) AS total_uses,
    (SELECT COUNT(*) FROM preset_groups) AS group_count
  FROM presets`;

/**
 * A document is parsed JSON, so a field may hold any type. Whatever is not a string, or is empty,
 * counts as missing.
 */
const textOrNull = (value: unknown) => (typeof value === 'string' && value ? value : null);

/** The index rows: a searchable copy of a few fields of each document, with its trash state. */
export class PresetRows {
  private readonly upsert;
  private readonly selectOne;

  constructor(
    private readonly db: Connection,
    private readonly files: PresetFiles,
  ) {
    // Preparing compiles the SQL against the tables, so they must exist before this object is
    // made.
    this.upsert = db.prepare(UPSERT);
    this.selectOne = db.prepare<[string], PresetRow>(`${SELECT_PRESETS} WHERE id = ?`);
  }

  /** Writes the row of a document, which also takes it out of the trash. */
  upsertMetadata(id: string, document: StoredPreset, extras: RowExtras = {}): void {
    const now = Date.now();
    const name = textOrNull(document.name) ?? 'Untitled';
    const description = textOrNull(document.description) ?? '';

    // An invalid id throws in presetFilePath, before anything is written. A creation date such as
    // "2024-01-01T00:00:00.000Z" becomes 1704067200000, while a missing or unreadable one parses
    // to NaN and gives way to the current time. Empty extras turn into null and so leave the
    // stored values alone.
    this.upsert.run({
      id,
      sharedId: textOrNull(document.sharedId),
      name,
      description,
      now,
      filePath: this.files.presetFilePath(id),
      type: inferPresetType(document),
      category: textOrNull(document.category),
      targetType: textOrNull(document.targetType),
      createdAt: Date.parse(String(document.createdAt)) || now,
      searchText: `${name} ${description}`.trimEnd().slice(0, SEARCH_TEXT_LENGTH),
      thumbnailPath: extras.thumbnailPath || null,
      storeId: extras.storeId || null,
      storeVersion: extras.storeVersion || null,
      storeContentHash: extras.storeContentHash || null,
    });
  }

  getMetadata(id: string): PresetMetadata | null {
    const row = this.selectOne.get(id);
    return row ? mapRowToMetadata(row) : null;
  }

  /** By default the active presets, the most recently changed first. */
  search(filter: PresetSearchFilter = {}): PresetMetadata[] {
    return searchPresets(this.db, filter);
  }

  getStats(): PresetStats {
    const stats = this.db.prepare<[], PresetStats>(STATS).get();
    // A count without GROUP BY gives one row even for an empty table, so this check mostly serves
    // the type.
    if (!stats) throw new Error('The preset statistics could not be read');
    return stats;
  }

  /**
   * Covers trashed rows too, so a caller can tell a trashed preset from one that has no row. A
   * null is_file_lost reads as false.
   */
  getIndexStamps(): Map<string, IndexStamp> {
    const rows = this.db
      .prepare<[], { id: string; modifiedAt: number; isDeleted: number; isFileLost: number | null }>(
        'SELECT id, modified_at AS modifiedAt, is_deleted AS isDeleted, is_file_lost AS isFileLost FROM presets',
      )
      .all();
    return new Map(
      rows.map(({ id, modifiedAt, isDeleted, isFileLost }) => [
        id,
        { modifiedAt, isDeleted: isDeleted === 1, isFileLost: isFileLost === 1 },
      ]),
    );
  }

  /** Moves presets to the trash. Their files stay until they are purged. */
  softDelete(ids: readonly string[]): void {
    const now = Date.now();
    // The two times fill the placeholders in the order in which they stand in the text.
    this.update(
      ids,
      'is_deleted = 1, is_file_lost = 0, deleted_at = ?, purge_after = ?',
      now,
      now + TRASH_RETENTION_MS,
    );
  }

  /**
   * Sets the flag and nothing else: the trash state and the purge deadline stay as they were.
   */
  markFilesLost(ids: readonly string[]): void {
    this.update(ids, 'is_file_lost = 1');
  }

  /**
   * Clearing the deadline matters as much as the flag, so that no old date stays behind on an
   * active preset.
   */
  restore(ids: readonly string[]): void {
    this.update(ids, 'is_deleted = 0, deleted_at = NULL, purge_after = NULL');
  }

  /**
   * Only lists the ids, as plain strings thanks to pluck(). A row without a deadline is never
   * picked, since a comparison with NULL is not true.
   */
  expiredTrashIds(): string[] {
    return this.db
      .prepare<[number], string>('SELECT id FROM presets WHERE is_deleted AND purge_after < ?')
      .pluck()
      .all(Date.now());
  }

  /**
   * Deletes the rows for good, whether trashed or not. The ids travel as one JSON value, so a long
   * list needs no more placeholders than a short one, and an empty list deletes nothing.
   */
  remove(ids: readonly string[]): void {
    this.db
      .prepare('DELETE FROM presets WHERE id IN (SELECT value FROM json_each(?))')
      .run(JSON.stringify(ids));
  }

  /** Never throws: on a full disk a design must still reach the screen. */
  trackUsage(id: string): void {
    try {
      this.update([id], 'use_count = use_count + 1, last_used = ?', Date.now());
    } catch (error) {
      warnPerPreset('Could not count the use of a preset', errorFields(error));
    }
  }

  /** Taking a picture is no edit: it moves neither the modified time nor the trash state. */
  setThumbnailPath(id: string, path: string | null): void {
    // Null clears the path, which an upsert cannot do.
    this.update([id], 'thumbnail_path = ?', path);
  }

  clearAllThumbnailMetadata(): void {
    this.db.exec('UPDATE presets SET thumbnail_path = NULL');
  }

  /** "gone" marks a preset that the store no longer lists; the local copy stays usable. */
  setStoreStatus(id: string, status: 'gone' | null): void {
    this.update([id], 'store_status = ?', status);
  }

  /** By store id. */
  getInstalledStorePresets(): Map<string, InstalledStoreCopy> {
    const installed = new Map<string, InstalledStoreCopy>();

    // The search leaves out the trash, so a trashed copy does not count as installed. The defaults
    // fill in for copies whose row holds no store version, hash or status. Should two copies share
    // a store id, the one met last takes the entry.
    for (const {
      id,
      storeId,
      storeVersion = 0,
      storeContentHash = null,
      storeStatus = null,
    } of this.search()) {
      if (storeId)
        installed.set(storeId, {
          localId: id,
          version: storeVersion,
          contentHash: storeContentHash,
          status: storeStatus,
        });
    }
    return installed;
  }

  countUserPresets(): number {
    return this.search().filter((preset) => !preset.storeId).length;
  }

  /**
   * The assignments become part of the SQL and must be fixed text from this class. Their
   * placeholders come before the one for the ids, so the values are bound first: trashing "a" and
   * "b" binds the two times and then ["a","b"]. Ids without a row are passed over silently.
   */
  private update(ids: readonly string[], assignments: string, ...values: unknown[]): void {
    this.db
      .prepare(`UPDATE presets SET ${assignments} WHERE id IN (SELECT value FROM json_each(?))`)
      .run(...values, JSON.stringify(ids));
  }
}
