/*
 * Finds the Bible files in a folder, opens each, and answers lookups and searches from the
 * translation asked for. Files are opened by the constructor or later by `addTranslation`, and
 * stay open until `close`. Both kinds of query go through `read`, which picks the file and turns a
 * failure into an empty list.
 */
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { createLogger } from '@backend/utils/logger';
import type { PassageAddress } from '@shared/bible/passage';
import { type BibleVerse, type BibleVersion, DEFAULT_BIBLE_CODE } from '@shared/bible/translation';
import { errorFields } from '@shared/utils/errorName';
import { BibleFile } from './BibleFile';

const logger = createLogger('BibleDatabase');

const BIBLE_FILE = /^(.+)\.sqlite$/i;

/** Every translation in one folder, each a file named after its code. A file that fails costs only itself. */
export class BibleDatabase {
  /**
   * Keyed by the code in capitals, so `kjv.sqlite` is found as KJV.
   */
  private readonly files = new Map<string, BibleFile>();

  constructor(private readonly dbDir: string) {
    // A folder that does not exist counts as empty, and files can still be added later.
    for (const name of existsSync(dbDir) ? readdirSync(dbDir) : []) this.addTranslation(name);
    if (this.files.size === 0) logger.warn('No Bible is installed');
  }

  /** Opens one more file of the folder; true when it was newly opened. */
  addTranslation(fileName: string): boolean {
    const code = BIBLE_FILE.exec(fileName)?.[1]?.toUpperCase();
    // Skips names that do not end in .sqlite, and codes already open: the first file of a code
    // stays.
    if (!code || this.files.has(code)) return false;

    try {
      // BibleFile throws before `set` runs, so a file that fails never gets into the map.
      this.files.set(code, new BibleFile(join(this.dbDir, fileName), code));
      return true;
    } catch (error) {
      logger.warn('Skipped a Bible file that could not be opened', { file: fileName, ...errorFields(error) });
      return false;
    }
  }

  getVersions(): BibleVersion[] {
    return [...this.files.values()]
      .map(({ version }) => version)
      .sort((a, b) => a.code.localeCompare(b.code));
  }

  lookupVerse(book: string, chapter: number, verse: number, translation?: string): BibleVerse | null {
    return this.lookupPassage({ book, chapter, verseStart: verse }, translation)[0] ?? null;
  }

  lookupPassage(address: PassageAddress, translation?: string): BibleVerse[] {
    return this.read('lookupPassage', translation, (file) => file.passage(address));
  }

  search(query: string, limit: number, translation?: string): BibleVerse[] {
    return this.read('search', translation, (file) => file.search(query, limit));
  }

  close(): void {
    for (const file of this.files.values()) file.close();
    // Later queries then find no file and return nothing, rather than reaching a closed database.
    this.files.clear();
  }

  private read(
    operation: string,
    translation: string | undefined,
    read: (file: BibleFile) => BibleVerse[],
  ): BibleVerse[] {
    // An unknown code gives an empty list, just as an address without verses does, and does not
    // fall back to the default translation.
    const file = this.files.get((translation || DEFAULT_BIBLE_CODE).toUpperCase());
    try {
      return file ? read(file) : [];
    } catch (error) {
      logger.error(`BibleDatabase.${operation}`, errorFields(error));
      return [];
    }
  }
}
