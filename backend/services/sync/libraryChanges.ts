// What the libraries tell library sync. There is no sync engine yet, so nothing listens.

type SyncedKind = 'song' | 'slide' | 'preset';

export function notifyLibraryItemChanged(_kind: SyncedKind, _id: string): void {}

export function notifyLibraryItemDeleted(_kind: SyncedKind, _id: string): void {}
