/*
 * Turns a search filter into one query over the presets table and its rows into metadata.
 * `conditionsOf` yields pairs of an SQL fragment and its value; `searchPresets` joins the
 * fragments and binds the values in the same order, so user input never becomes part of the SQL
 * text. A search text goes to the full-text index instead, by way of `matchWords`.
 */
import type { PresetMetadata, PresetType } from '@shared/presets/library/presetMetadata';
import type { Connection } from '../sqliteSafety/connection';

/**
 * A column name cannot be bound as a parameter, so the sort key is looked up here before it enters
 * the SQL.
 */
const SORT_COLUMNS = {
  name: 'name',
  created: 'created_at',
  modified: 'modified_at',
  lastUsed: 'last_used',
  type: 'type',
};

export interface PresetSearchFilter {
  /** Search the trash instead of the active presets. */
  isDeleted?: boolean;
  types?: string[];
  categories?: string[];
  groups?: string[];
  colors?: string[];
  /** With a search text, the four lists are not applied. */
  searchQuery?: string;
  sortBy?: keyof typeof SORT_COLUMNS;
  sortDirection?: 'ASC' | 'DESC';
  /** 0 means no limit. */
  limit?: number;
  offset?: number;
}

export interface PresetRow {
  id: string;
  shared_id: string | null;
  name: string;
  description: string | null;
  file_path: string;
  thumbnail_path: string | null;
  type: PresetType | null;
  category: string | null;
  target_type: string | null;
  color_label: string | null;
  /**
   * Not a column of the table but JSON text built by `SELECT_PRESETS`; a preset without groups has
   * '[]', so it can always be parsed.
   */
  group_ids: string;
  created_at: number;
  modified_at: number;
  deleted_at: number | null;
  last_used: number | null;
  is_deleted: number;
  purge_after: number | null;
  use_count: number | null;
  store_id: string | null;
  store_version: number | null;
  store_content_hash: string | null;
  store_status: 'gone' | null;
}

export const SELECT_PRESETS = `
  SELECT *, (SELECT json_group_array(group_id) FROM preset_group_members WHERE preset_id = presets.id) AS group_ids
  FROM presets`;

export function mapRowToMetadata(row: PresetRow): PresetMetadata {
  return {
    id: row.id,
    sharedId: row.shared_id ?? undefined,
    name: row.name,
    description: row.description ?? undefined,
    filePath: row.file_path,
    thumbnailPath: row.thumbnail_path ?? undefined,
    type: row.type ?? 'unknown',
    category: row.category ?? undefined,
    targetType: row.target_type ?? undefined,
    colorLabel: row.color_label ?? undefined,
    groups: JSON.parse(row.group_ids),
    createdAt: row.created_at,
    modifiedAt: row.modified_at,
    deletedAt: row.deleted_at ?? undefined,
    lastUsed: row.last_used ?? undefined,
    isDeleted: row.is_deleted === 1,
    purgeAfter: row.purge_after ?? undefined,
    useCount: row.use_count ?? 0,
    storeId: row.store_id ?? undefined,
    storeVersion: row.store_version ?? undefined,
    storeContentHash: row.store_content_hash ?? undefined,
    storeStatus: row.store_status ?? undefined,
  };
}

/** Typed text as a match expression of whole words, so that nothing in it is read as query syntax. */
export function matchWords(text: string): string {
  const words = text.split(/[\s\0]+/).filter(Boolean);
  // Words side by side must all match. The text say "hi becomes "say" """hi", with the inner quote
  // doubled.
  return words.map((word) => `"${word.replaceAll('"', '""')}"`).join(' ');
}

function conditionsOf({
  searchQuery = '',
  types,
  categories,
  colors,
  groups,
}: PresetSearchFilter): [string, string][] {
  const words = matchWords(searchQuery);
  // The star follows the closing quote of the last word, making that word alone a prefix: amazing
  // gra becomes "amazing" "gra"*.
  if (words) return [['rowid IN (SELECT rowid FROM presets_fts WHERE presets_fts MATCH ?)', `${words}*`]];

  // A list travels as one JSON parameter, so the SQL stays the same whatever its length.
  const inList = 'IN (SELECT value FROM json_each(?))';
  const lists: [string, string[] | undefined][] = [
    [`type ${inList}`, types],
    [`category ${inList}`, categories],
    [`color_label ${inList}`, colors],
    [`id IN (SELECT preset_id FROM preset_group_members WHERE group_id ${inList})`, groups],
  ];
  // An empty list counts as no filter, rather than as one that nothing can match.
  return lists.filter(([, list]) => list?.length).map(([sql, list]) => [sql, JSON.stringify(list)]);
}

export function searchPresets(db: Connection, filter: PresetSearchFilter): PresetMetadata[] {
  const { isDeleted = false, sortBy = 'modified', sortDirection, limit, offset = 0 } = filter;
  const conditions = conditionsOf(filter);
  const statement = db.prepare<unknown[], PresetRow>(`
    ${SELECT_PRESETS}
    WHERE ${['is_deleted = ?', ...conditions.map(([sql]) => sql)].join(' AND ')}
    ORDER BY ${SORT_COLUMNS[sortBy]} ${sortDirection === 'ASC' ? 'ASC' : 'DESC'}
    LIMIT ? OFFSET ?`);

  // The order must follow the placeholders: the trash flag, the conditions, then limit and offset.
  const values = conditions.map(([, value]) => value);
  // SQLite reads a limit of -1 as none. A limit of 0 or none at all ends up there, and the offset
  // is then taken as 0.
  return statement.all(Number(isDeleted), ...values, limit || -1, limit ? offset : 0).map(mapRowToMetadata);
}
