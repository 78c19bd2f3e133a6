/** Moves forward whenever the look of a preset's picture changes, so that older pictures are retaken. */
const PRESET_THUMBNAIL_RULES_SINCE = 1_790_980_680_000;

interface Freshness {
  /** A number in the index, and a date in a preset's own file. */
  modifiedAt?: number | string;
  thumbnailUpdatedAt?: number | null;
  storeId?: string | null;
}

function savedAtMs(modifiedAt: Freshness['modifiedAt'] = 0): number {
  return [Number(modifiedAt), Date.parse(String(modifiedAt))].find(Number.isFinite) ?? 0;
}

/** Whether a preset's picture must be taken. One that came from the store is never replaced. */
export function isPresetThumbnailStale({ thumbnailUpdatedAt, modifiedAt, storeId }: Freshness): boolean {
  if (thumbnailUpdatedAt === null || thumbnailUpdatedAt === undefined) return true;
  return !storeId && thumbnailUpdatedAt < Math.max(savedAtMs(modifiedAt), PRESET_THUMBNAIL_RULES_SINCE);
}
