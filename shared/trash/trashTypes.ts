export const LIBRARY_KINDS = ['media', 'slide', 'song'] as const;

export type LibraryKind = (typeof LIBRARY_KINDS)[number];

export function isLibraryKind(value: unknown): value is LibraryKind {
  return LIBRARY_KINDS.some((kind) => kind === value);
}

/** The answer of every move between live, staged and Recently Deleted. */
export interface TrashResult {
  /** The ids now in the target state, including those that already were. */
  ok: string[];
  failed: { id: string; error: string }[];
}

export function emptyResult(): TrashResult {
  return { ok: [], failed: [] };
}

export interface RecentlyDeletedEntry {
  kind: LibraryKind;
  id: string;
  name: string;
  deletedAt: number;
  sizeBytes: number;
  mediaType?: 'photo' | 'video';
  /** Media only: the master file and its thumbnail, relative to the data folder. */
  relPath?: string;
  thumbRelPath?: string;
}
