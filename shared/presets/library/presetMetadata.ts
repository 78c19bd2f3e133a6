import type { SlotKind } from '../builtIn/builtInIds';

export const PRESET_TYPES = ['verse', 'song', 'slide', 'confidence', 'unknown'] as const;
export type PresetType = (typeof PRESET_TYPES)[number];

/** One row of the preset index. Times are milliseconds since the epoch. */
export interface PresetMetadata {
  id: string;
  /** The id by which the church's other computers name it, where that is another. */
  sharedId?: string;
  name: string;
  description?: string;
  filePath: string;
  thumbnailPath?: string;
  type: PresetType;
  category?: string;
  targetType?: string;
  colorLabel?: string;
  groups: string[];
  createdAt: number;
  /** When the preset was last indexed. */
  modifiedAt: number;
  deletedAt?: number;
  lastUsed?: number;
  isDeleted: boolean;
  purgeAfter?: number;
  useCount: number;
  /** Set for a preset installed from the store, which is read-only. */
  storeId?: string;
  storeVersion?: number;
  storeContentHash?: string;
  storeStatus?: 'gone';
}

export interface PresetTag {
  id: string;
  name: string;
  /** Six-digit hex. */
  color: string;
}

/** A preset as the page lists it. An entry remembered from the last launch holds only part of its row. */
export interface CatalogEntry
  extends Pick<PresetMetadata, 'id' | 'name' | 'type'>,
    Partial<Omit<PresetMetadata, 'id' | 'name' | 'type'>> {
  /** When the preset's picture was taken; null without one. */
  thumbnailUpdatedAt?: number | null;
  tags?: PresetTag[];
}

export interface PresetStats {
  active_count: number;
  trash_count: number;
  verse_count: number;
  song_count: number;
  slide_count: number;
  confidence_count: number;
  total_uses: number | null;
  group_count: number;
}

export interface BulkResult {
  successCount: number;
  errorCount: number;
}

export function presetTypeForKind(kind: SlotKind): PresetType {
  return kind === 'scripture' ? 'verse' : kind;
}
