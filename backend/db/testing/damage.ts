import { readFileSync, writeFileSync } from 'node:fs';
import { withCopy } from '../sqliteSafety/connection';

export function overwriteWithJunk(path: string): void {
  writeFileSync(path, 'not a database '.repeat(400));
}

/** Changes the bytes of the first page of one table or index in a closed database file. */
export function damagePageOf(path: string, name: string, damage: (page: Buffer) => void): void {
  const { rootPage, pageSize } = withCopy(path, 'write', (db) => ({
    rootPage: Number(db.prepare('SELECT rootpage FROM sqlite_master WHERE name = ?').pluck().get(name)),
    pageSize: Number(db.pragma('page_size', { simple: true })),
  }));

  const bytes = readFileSync(path);
  damage(bytes.subarray((rootPage - 1) * pageSize, rootPage * pageSize));
  writeFileSync(path, bytes);
}
