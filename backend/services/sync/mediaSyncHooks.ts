// What the media library tells media sync. No sync engine runs in this build, so nobody is listening.
// A hook never throws and never holds up its caller.

export function notifyMediaImported(_localId: string): void {}

export function notifyMediaThumbReady(_localId: string): void {}

export function notifyMediaProxyReady(_localId: string): void {}

/** Whether the church's cloud holds an edited copy; "unknown" until its list has arrived. */
export type CloudCopyState = 'present' | 'absent' | 'unknown';

export function cloudDerivedCopyState(_recipe: string): CloudCopyState {
  return 'absent';
}

export function notifyMediaDisplayChanged(_localId: string, _options: { onlyIfUnset: boolean }): void {}

export function notifyMediaDeleted(_localId: string): void {}

/** The last output has closed, so uploads that were held back may go on. */
export function notifyPresentationEnded(): void {}

/** The item is not on this disk, so the ledger must stop counting it as synced. */
export function forgetSyncedMedia(_localId: string): void {}

export interface MediaLocalSupply {
  running: boolean;
  online: boolean;
  /** Items of the church's cloud that are not on this disk yet. */
  incomingLocalIds: Iterable<string>;
  /** Items still being matched while the cloud's list is incomplete. */
  checkingIds: Iterable<string>;
  listComplete: boolean;
}

/** Null without a sync engine. */
export function getMediaLocalSupply(): MediaLocalSupply | null {
  return null;
}
