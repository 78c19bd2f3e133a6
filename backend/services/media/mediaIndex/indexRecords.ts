import type { AspectBehavior, MediaRotation } from '@shared/media/displaySettings';
import type { MediaOrigin, NormalizeState } from '@shared/media/manifest';
import type { DerivedMediaRef, MediaItem, MediaType } from '@shared/media/mediaItem';
import { explicitOrigin } from '@shared/media/mediaOrigin';

/** What is written. An optional field that is omitted or null leaves the stored value alone. */
export interface MediaIndexEntry {
  id: string;
  type: MediaType;
  name: string;
  ext: string;
  relPath: string;
  thumbRelPath: string | null;
  bytes: number;
  addedAt: number;
  rotation: MediaRotation | null;
  aspectBehavior: AspectBehavior | null;
  broken: boolean;
  origin?: MediaOrigin;
  videoWidth?: number | null;
  videoHeight?: number | null;
  videoFps?: number | null;
  videoCodec?: string | null;
  /** Empty for a video without sound, null for one that has not been measured. */
  audioCodec?: string | null;
  durationMs?: number | null;
  normalizeState?: NormalizeState | null;
  proxyRelPath?: string | null;
  alpha?: boolean | null;
  derivedFrom?: DerivedMediaRef | null;
}

export interface MediaIndexRow extends Required<MediaIndexEntry> {
  sha256: string | null;
  updatedAt: number;
}

/** The one mapping from a row, or an entry about to become one, to the record that the page receives. */
export function mediaIndexRowToItem(row: MediaIndexEntry): MediaItem {
  const { id, type, name, ext, relPath, addedAt } = row;
  const item: MediaItem = { id, type, name, ext, relPath, addedAt };

  const carry = <Field extends keyof MediaItem>(field: Field, value: MediaItem[Field] | null | undefined) => {
    if (value !== null && value !== undefined) item[field] = value;
  };

  carry('thumbRelPath', row.thumbRelPath);
  carry('rotation', row.rotation);
  carry('aspectBehavior', row.aspectBehavior);
  carry('broken', row.broken || null);
  carry('origin', explicitOrigin(row.origin));
  carry('derivedFrom', row.derivedFrom);
  carry('videoWidth', row.videoWidth);
  carry('videoHeight', row.videoHeight);
  carry('videoFps', row.videoFps);
  carry('videoCodec', row.videoCodec);
  carry('audioCodec', row.audioCodec);
  carry('durationMs', row.durationMs);
  carry('normalizeState', row.normalizeState);
  carry('proxyRelPath', row.proxyRelPath);
  carry('alpha', row.alpha || null);

  return item;
}
