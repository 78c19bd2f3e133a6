import type { LibraryBodyKind } from '@cloud/sync/limits';
import { syncEngines } from './controls/syncEngines';

// What the libraries tell library sync. Nothing happens while it is off, and nobody who saves waits for it.

export function notifyLibraryItemChanged(kind: LibraryBodyKind, localId: string): void {
  syncEngines.library?.engine.notifyLocalChange(kind, localId);
}

/** The item has left the library for good, past its undo window. */
export function notifyLibraryItemDeleted(kind: LibraryBodyKind, localId: string): void {
  syncEngines.library?.engine.notifyLocalDelete(kind, localId);
}
