import { type FullRead, readEveryRecord } from '@backend/db/libraryDb/libraryRecords';
import { withCopy } from '@backend/db/sqliteSafety/connection';

/**
 * Deleted songs included, since a song deleted this morning can still be sung. Not for display. It has a
 * connection of its own, so that a worker can read beside the program.
 */
export function readEverySong(libraryPath: string): FullRead<unknown> {
  return withCopy(libraryPath, 'read', (db) => readEveryRecord(db, 'songs'));
}
