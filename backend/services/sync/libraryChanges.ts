import type { LibraryKind } from '@shared/trash/trashTypes';

// Where the libraries tell cloud sync what changed. There is no sync engine yet, so nothing listens.

export function notifyLibraryItemChanged(_kind: 'song' | 'slide' | 'preset', _id: string): void {}

/** Only once the undo window has passed: a delete in the cloud is final for an id. */
export function notifyLibraryItemDeleted(_kind: LibraryKind | 'preset', _id: string): void {}
