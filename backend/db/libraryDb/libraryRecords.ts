import { createLogger } from '@backend/utils/logger';
import type { SharedItem } from '@shared/sync/sharedId';
import type { Connection } from '../sqliteSafety/connection';

const logger = createLogger('LibraryTable');

export type LibraryTableName = 'songs' | 'slides';

/** All that the library itself reads of a record; the rest belongs to its owner and is stored untouched. */
export interface LibraryRecord extends SharedItem {
  metadata?: { createdAt?: number | string; updatedAt?: number | string };
}

/** Translates between a record and the form in which it rests on disk. */
export interface RecordCodec<Item> {
  toStored(record: Item): Item;
  fromStored(stored: Item, json: string): Item;
}

export interface StoredRow {
  id: string;
  data: string;
}

export function encodeRecord<Item>(record: Item, codec?: RecordCodec<Item>): string {
  return JSON.stringify(codec ? codec.toStored(record) : record);
}

/** Throws when the row is corrupt. */
export function decodeRecord<Item>(json: string, codec?: RecordCodec<Item>): Item {
  const stored: Item = JSON.parse(json);
  if (typeof stored !== 'object' || stored === null) throw new TypeError('Stored value is not a record');
  return codec ? codec.fromStored(stored, json) : stored;
}

/** The record of a row, or null when the row is corrupt. */
function tryDecodeRecord<Item>(json: string, codec?: RecordCodec<Item>): Item | null {
  try {
    return decodeRecord(json, codec);
  } catch {
    return null;
  }
}

export interface FullRead<Item> {
  records: Item[];
  rowCount: number;
  corruptRows: number;
}

export function readEveryRecord<Item>(
  db: Connection,
  table: LibraryTableName,
  codec?: RecordCodec<Item>,
): FullRead<Item> {
  const rows = db.prepare<[], StoredRow>(`SELECT id, data FROM ${table}`).all();
  const records = rows.flatMap(({ data }) => tryDecodeRecord(data, codec) ?? []);
  const corruptRows = rows.length - records.length;

  if (corruptRows > 0) logger.warn('Unreadable rows in a full read', { table, count: corruptRows });
  return { records, rowCount: rows.length, corruptRows };
}

/**
 * Replaces each record for which `transform` answers one, whatever its trash state, and counts them. Only
 * `data` is written, so the library's order stays and this is safe on a backup, which is never migrated.
 */
export function rewriteRecordsInTable<Item>(
  db: Connection,
  table: LibraryTableName,
  codec: RecordCodec<Item> | undefined,
  transform: (record: Item) => Item | null,
): number {
  const rows = db.prepare<[], StoredRow>(`SELECT id, data FROM ${table}`).all();
  const update = db.prepare(`UPDATE ${table} SET data = ? WHERE id = ?`);

  return db.transaction(() => {
    let rewritten = 0;
    for (const { id, data } of rows) {
      const record = tryDecodeRecord(data, codec);
      const replacement = record && transform(record);
      if (replacement) rewritten += update.run(encodeRecord(replacement, codec), id).changes;
    }
    return rewritten;
  })();
}
