import { LibraryTable } from '@backend/db/libraryDb/LibraryTable';
import { openLibraryDatabase, runLibraryMigrationOnce } from '@backend/db/libraryDb/libraryDatabase';
import { rewriteRecordsInTable } from '@backend/db/libraryDb/libraryRecords';
import {
  licensedDeckCodec,
  removeDeckLicensedText,
  stampDeckFetchDates,
} from '@backend/db/licensedText/deckText';
import { SCRIPTURE_DATE_BACKFILL_KEY } from '@backend/db/licensedText/slideText';
import { type Connection, hasTable } from '@backend/db/sqliteSafety/connection';
import { editKeptCopies } from '@backend/db/sqliteSafety/keptCopies';
import { sqliteFilesFor } from '@backend/db/sqliteSafety/sqliteFiles';
import { createLogger } from '@backend/utils/logger';
import type { LicensedTextRemovalPolicy } from '@shared/bible/removalPolicy';
import type { PlainTextSlideData } from '@shared/slides/deck';

const logger = createLogger('SlideLibrary');

/** The slide decks. Licensed Bible text inside them rests sealed. */
export class SlideLibrary extends LibraryTable<PlainTextSlideData> {
  constructor(dbPath: string) {
    super(openLibraryDatabase(dbPath), 'slides', licensedDeckCodec);
    this.backfillScriptureFetchedAt();
  }

  /** Removes covered text from the live file and every kept copy; answers how many live decks changed. */
  removeLicensedText(policy: LicensedTextRemovalPolicy): number {
    const clean = (db: Connection) =>
      hasTable(db, 'slides')
        ? rewriteRecordsInTable(db, 'slides', licensedDeckCodec, (deck) =>
            removeDeckLicensedText(deck, policy),
          )
        : 0;

    const changed = clean(this.db);
    if (changed > 0) this.db.pragma('wal_checkpoint(TRUNCATE)');

    // A copy that cannot be cleaned stays: it could hold the only surviving songs.
    editKeptCopies(sqliteFilesFor(this.db.name), clean, { onFailure: 'keep', includeQuarantined: true });
    return changed;
  }

  /** A verse that an older build stored undated would count as expired and go blank at its first showing. */
  private backfillScriptureFetchedAt(): void {
    const now = new Date().toISOString();

    runLibraryMigrationOnce(this.db, SCRIPTURE_DATE_BACKFILL_KEY, () => {
      // Without the codec: opening a sealed value can drop it, and this pass would write that loss to disk.
      const count = rewriteRecordsInTable<PlainTextSlideData>(this.db, 'slides', undefined, (deck) =>
        stampDeckFetchDates(deck, now),
      );
      if (count > 0) logger.info('Dated stored online-Bible deck verses from before X-B1', { count });
    });
  }
}
