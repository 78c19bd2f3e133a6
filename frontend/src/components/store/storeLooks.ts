import type { STORE_CATEGORIES, StoreContentType, StorePreset } from '@cloud/store';

export const CATEGORY_LABELS: Record<(typeof STORE_CATEGORIES)[number], string> = {
  modern: 'Modern',
  classic: 'Classic',
  minimal: 'Minimal',
  light: 'Bright rooms',
  photo: 'Photo',
  motion: 'Motion',
};

/** A style that this version does not know yet keeps the store's own word for it. */
export const categoryLabelOf = ({ category }: StorePreset): string =>
  Object.entries(CATEGORY_LABELS).find(([known]) => known === category)?.[1] ?? category;

/** Stands in for a picture that is missing. */
export const TYPE_BACKGROUNDS: Record<StoreContentType, string> = {
  song: 'linear-gradient(135deg, #35175c, #7a3b8f)',
  verse: 'linear-gradient(135deg, #4a2a12, #a8702c)',
  slide: 'linear-gradient(135deg, #12305c, #2f76b8)',
};
