import type { LibraryItemSyncStatus } from '@shared/sync/library';

/** How the operator is told of an item: `arriving` ones are only counted, and `quiet` ones need no telling. */
type Standing = 'failed' | 'attention' | 'review' | 'syncing' | 'arriving' | 'quiet';

interface StatusFacts {
  label: string;
  standing: Standing;
  canRetry?: boolean;
}

export const ITEM_STATUS: Record<LibraryItemSyncStatus, StatusFacts> = {
  error: { label: "Couldn't sync", standing: 'failed', canRetry: true },
  too_large: { label: 'Too large for Cloud Library', standing: 'attention' },
  storage_full: { label: 'Waiting for cloud storage', standing: 'attention', canRetry: true },
  no_room: { label: "Doesn't fit on this computer", standing: 'attention', canRetry: true },
  conflict: { label: 'Two versions to compare', standing: 'review' },
  pending: { label: 'Waiting to sync', standing: 'syncing' },
  awaiting_thumb: { label: 'Waiting for its picture', standing: 'syncing' },
  incoming: { label: 'On its way to this computer', standing: 'arriving' },
  // Told once, when it happens. There is nothing that the operator could do about them later.
  role_refused: { label: "Your role can't change this", standing: 'quiet' },
  removed: { label: 'Removed after a copyright complaint', standing: 'quiet' },
  synced: { label: 'In the cloud', standing: 'quiet' },
};

const REASONS: Record<string, string> = {
  BODY_TOO_LARGE: "It's too large for Cloud Library",
  TIMELINE_TOO_LARGE: "It's too large for the cloud",
  TIMELINE_NEWER_VERSION: 'It was saved by a newer version of Orvane. Update this computer.',
  BODY_INVALID: "The cloud couldn't read it",
  CONTENT_HASH_MISMATCH: "It didn't arrive whole",
  CANONICALIZE_FAILED: "It couldn't be prepared for the cloud",
  DELETE_HANDLING_FAILED: "A deletion couldn't be finished",
  RESULT_HANDLING_FAILED: "The cloud's answer couldn't be saved",
  STORAGE_FULL: 'Your cloud storage is full',
  FILE_TOO_LARGE: "It's too large for Cloud Library",
  ROLE_FORBIDDEN: "Your role can't change this",
  ACCOUNT_REFUSED: 'This account no longer has access to your church',
  CLOUD_LIBRARY_PAUSED: 'Cloud Library is paused',
  SYNC_UNAVAILABLE: "The cloud can't be reached",
};

/** Waiting ends none of these, so somebody has to act. */
const LASTING_CODES = new Set([
  'TIMELINE_TOO_LARGE',
  'TIMELINE_NEWER_VERSION',
  'BODY_INVALID',
  'CONTENT_HASH_MISMATCH',
  'STORAGE_FULL',
  'ROLE_FORBIDDEN',
  'ACCOUNT_REFUSED',
]);

export function isLasting(code: string | null): boolean {
  return code !== null && LASTING_CODES.has(code);
}

/** What to tell for an error code, in one short sentence. */
export function syncReason(code: string | null): string {
  return REASONS[code ?? ''] ?? "Couldn't sync";
}

export const PAUSED_NOTICE = {
  title: 'Cloud Library is paused',
  detail: "Your changes are safe on this computer. They'll sync once support has turned it on again.",
};

export const KIND_WORD: Record<string, string> = {
  song: 'Song',
  slide: 'Slides',
  preset: 'Preset',
  media: 'Media',
};
