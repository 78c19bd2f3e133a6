/*
 * Converts packs to table rows and back, with tokens and variants held as JSON text. Writing goes
 * through toRow and one upsert statement inside a transaction; the reading methods share select,
 * which differs only in the clauses put after the table name. Search joins a full-text table by
 * rowid and falls back to the plain list when the text yields no words.
 */
import type { PresetPack } from '@shared/presets/packs/presetPack';
import type { Connection } from '../sqliteSafety/connection';
import { matchWords } from './presetSearch';

interface PackRow {
  id: string;
  name: string;
  description: string | null;
  author: string | null;
  version: string;
  tokens_json: string;
  created_at: number;
  updated_at: number;
  is_builtin: number;
  file_path: string | null;
  content_type: string | null;
  source_variant_id: string | null;
  variants_json: string | null;
}

/**
 * A column added here belongs in the update part as well, or existing packs would never get its
 * new value; created_at is the exception. Updating in place also keeps the rowid, by which the
 * search joins its full-text table, whereas a replaced row could get another one.
 */
const UPSERT = `
  INSERT INTO preset_packs (id, name, description, author, version, tokens_json, created_at, updated_at,
    is_builtin, file_path, search_text, content_type, source_variant_id, variants_json)
  VALUES (@id, @name, @description, @author, @version, @tokens_json, @created_at, @updated_at,
    @is_builtin, @file_path, @search_text, @content_type, @source_variant_id, @variants_json)
  ON CONFLICT (id) DO UPDATE SET
    name = @name, description = @description, author = @author, version = @version, tokens_json = @tokens_json,
    updated_at = @updated_at, is_builtin = @is_builtin, file_path = @file_path, search_text = @search_text,
    content_type = @content_type, source_variant_id = @source_variant_id, variants_json = @variants_json`;

/**
 * Empty strings and zero times count as missing and get the default or null. The search text joins
 * what is there: the name "Dawn" with no description and the author "Ana" gives "Dawn Ana". A pack
 * without id, name or tokens throws, which inside the bulk write undoes the whole batch.
 */
function toRow(pack: PresetPack): PackRow & { search_text: string } {
  if (!pack.id || !pack.name || !pack.tokens)
    throw new Error('Invalid input: pack must have id, name, and tokens');

  return {
    id: pack.id,
    name: pack.name,
    description: pack.description || null,
    author: pack.author || null,
    version: pack.version || '1.0.0',
    tokens_json: JSON.stringify(pack.tokens),
    created_at: pack.createdAt || Date.now(),
    updated_at: pack.updatedAt || Date.now(),
    is_builtin: pack.isBuiltin ? 1 : 0,
    file_path: pack.filePath || null,
    search_text: [pack.name, pack.description, pack.author].filter(Boolean).join(' '),
    content_type: pack.contentType || null,
    source_variant_id: pack.sourceVariantId || null,
    variants_json: JSON.stringify(pack.variants ?? {}),
  };
}

/**
 * Null columns come back as undefined, and a row without variants gets an empty object, so readers
 * need not check for it.
 */
function toPack(row: PackRow): PresetPack {
  return {
    id: row.id,
    name: row.name,
    description: row.description ?? undefined,
    author: row.author ?? undefined,
    version: row.version,
    tokens: JSON.parse(row.tokens_json),
    createdAt: row.created_at,
    updatedAt: row.updated_at,
    isBuiltin: row.is_builtin === 1,
    filePath: row.file_path ?? undefined,
    contentType: row.content_type ?? undefined,
    sourceVariantId: row.source_variant_id ?? undefined,
    variants: JSON.parse(row.variants_json ?? '{}'),
  };
}

/** The design-token packs. Unlike presets, they have no files: this table is their only home. */
export class PresetPacks {
  constructor(private readonly db: Connection) {}

  /** Stores all of the packs or none. A pack that exists keeps its creation time. */
  bulkUpsertPresetPacks(packs: readonly PresetPack[]): void {
    const statement = this.db.prepare(UPSERT);

    // transaction() only wraps the function; the call at the end runs it. An error from any pack
    // rolls back those already written.
    this.db.transaction(() => {
      for (const pack of packs) statement.run(toRow(pack));
    })();
  }

  getPresetPack(id: string): PresetPack | undefined {
    return this.select('WHERE id = ?', id)[0];
  }

  listPresetPacks(): PresetPack[] {
    return this.select('ORDER BY is_builtin DESC, updated_at DESC');
  }

  /** Whole words of the name, description and author; the best match first. */
  searchPresetPacks(text: string): PresetPack[] {
    const words = matchWords(text);
    // Without words there is nothing to match, so the order is that of the list, built-in packs
    // first, and not that of the rank.
    if (!words) return this.listPresetPacks();

    // The name before MATCH is the hidden column that a full-text table carries under its own
    // name, so it works beside the alias. Better matches have a lower rank, hence the ascending
    // order.
    return this.select(
      'JOIN preset_packs_fts AS hit ON hit.rowid = preset_packs.rowid WHERE preset_packs_fts MATCH ? ORDER BY rank',
      words,
    );
  }

  deletePresetPack(id: string): void {
    this.db.prepare('DELETE FROM preset_packs WHERE id = ?').run(id);
  }

  /**
   * The clauses become part of the SQL, so they must be fixed text from this class; whatever a
   * caller supplies goes through the bound values. Selecting preset_packs.* keeps the columns of
   * the joined table out of the row.
   */
  private select(clauses: string, ...values: string[]): PresetPack[] {
    return this.db
      .prepare<string[], PackRow>(`SELECT preset_packs.* FROM preset_packs ${clauses}`)
      .all(...values)
      .map(toPack);
  }
}
