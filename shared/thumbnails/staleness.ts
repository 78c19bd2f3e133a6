import type { CatalogEntry } from '../presets/library/presetMetadata';

/** Moves forward whenever the look of a preset's picture changes, so that older pictures are retaken. */
const PRESET_THUMBNAIL_RULES_SINCE = 1_790_980_680_000;

type Freshness = Pick<CatalogEntry, 'thumbnailUpdatedAt' | 'modifiedAt' | 'storeId'>;

/** Whether a preset's picture must be taken. One that came from the store is never replaced. */
export function isPresetThumbnailStale({ thumbnailUpdatedAt, modifiedAt = 0, storeId }: Freshness): boolean {
  if (thumbnailUpdatedAt === null || thumbnailUpdatedAt === undefined) return true;
  return !storeId && thumbnailUpdatedAt < Math.max(modifiedAt, PRESET_THUMBNAIL_RULES_SINCE);
}
