import type { ManifestDerivedFrom, MediaItemManifest } from './manifest';
import type { DerivedMediaRef } from './mediaItem';

/** Fits a `MediaItem` as well as an index row. */
export interface DerivedMediaFacts {
  type: string;
  derivedFrom?: DerivedMediaRef | null;
  normalizeState?: string | null;
  proxyRelPath?: string | null;
}

export function toDerivedMediaRef(block: Omit<ManifestDerivedFrom, 'adjust'>): DerivedMediaRef {
  return { mediaId: block.mediaId, recipe: block.recipe, ...(block.localOnly && { localOnly: true }) };
}

/** A file from elsewhere must never land as a hidden edited copy. */
export function withoutDerivedFrom(manifest: MediaItemManifest): MediaItemManifest {
  const { derivedFrom: _dropped, ...rest } = manifest;

  return rest;
}

/** The master of this edited video is still a stand-in that holds an earlier version. */
export function isDerivedVideoMasterPending(item: DerivedMediaFacts): boolean {
  return item.type === 'video' && Boolean(item.derivedFrom) && item.normalizeState !== 'done';
}

/** Not even the 720p copy of the edit exists yet. */
export function isDerivedVideoPreparing(item: DerivedMediaFacts): boolean {
  return isDerivedVideoMasterPending(item) && item.normalizeState === 'pending' && !item.proxyRelPath;
}
