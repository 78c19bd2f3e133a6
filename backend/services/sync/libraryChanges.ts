import { createLogger } from '@backend/utils/logger';
import type { LibraryBodyKind } from '@cloud/sync/limits';
import { errorFields } from '@shared/utils/errorName';
import { syncEngines } from './controls/syncEngines';

// What the libraries tell library sync. Whatever happens there, no caller fails or waits for it.

const logger = createLogger('libraryChanges');

export function notifyLibraryItemChanged(kind: LibraryBodyKind, localId: string): void {
  syncEngines.library?.engine.notifyLocalChange(kind, localId);
}

/** The item has left the library for good, past its undo window. */
export function notifyLibraryItemDeleted(kind: LibraryBodyKind, localId: string): void {
  try {
    syncEngines.library?.engine.notifyLocalDelete(kind, localId);
  } catch (error) {
    logger.warn('A delete could not be noted for library sync', { kind, ...errorFields(error) });
  }
}
