/*
 * Keeps the songs in the "songs" table of the library database, without passing a codec.
 */
import { LibraryTable } from '@backend/db/libraryDb/LibraryTable';
import { openLibraryDatabase } from '@backend/db/libraryDb/libraryDatabase';
import type { SongData } from '@shared/song/song';

export class SongLibrary extends LibraryTable<SongData> {
  constructor(dbPath: string) {
    super(openLibraryDatabase(dbPath), 'songs');
  }
}
