import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { MEDIA_LIBRARY_DIRNAME } from '@shared/media/libraryLayout';
import { errorFields } from '@shared/utils/errorName';
import { withCopy } from '../../db/sqliteSafety/connection';
import { createLogger } from '../../utils/logger';

const logger = createLogger('AccountSetup');

/** Each finds a row only where the church has made something: every start brings its own stage presets. */
const CHURCH_ROWS = [
  ['timeline.db', 'SELECT 1 FROM timeline_items'],
  ['library.db', 'SELECT 1 FROM songs'],
  ['library.db', 'SELECT 1 FROM slides'],
  ['kesrin.db', "SELECT 1 FROM presets WHERE store_id IS NULL AND category IS NOT 'confidence'"],
] as const;

/** The folder's own bins begin with a dot. */
function hasMedia(mediaLibrary: string): boolean {
  return existsSync(mediaLibrary) && readdirSync(mediaLibrary).some((name) => !name.startsWith('.'));
}

/**
 * A first launch that ended early leaves databases with nothing in them, which is not a library in use. Asked before
 * this launch opens any of them.
 */
export function holdsChurchData(userDataPath: string): boolean {
  try {
    return (
      hasMedia(join(userDataPath, MEDIA_LIBRARY_DIRNAME)) ||
      CHURCH_ROWS.some(([file, query]) => {
        const path = join(userDataPath, file);
        return existsSync(path) && withCopy(path, 'read', (db) => db.prepare(query).get() !== undefined);
      })
    );
  } catch (error) {
    logger.warn('User data check failed; treating this computer as already set up', errorFields(error));
    return true;
  }
}
