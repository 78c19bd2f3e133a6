/*
 * Names the layouts of each category and converts between a main layout and its livestream twin by
 * the ending of the name alone.
 */
import type { PresetCategory } from '../document';

const LIVESTREAM_ENDING = '-livestream';

export const LAYOUTS_BY_CATEGORY = {
  song: ['lyrics', 'lyrics-livestream', 'song-title', 'song-title-livestream'],
  scripture: ['verse', 'verse-livestream'],
  slide: [
    'title',
    'title-livestream',
    'body',
    'body-livestream',
    'quote',
    'quote-livestream',
    'passage',
    'passage-livestream',
  ],
  confidence: ['confidence'],
} as const satisfies Record<PresetCategory, readonly string[]>;

export type LayoutId = (typeof LAYOUTS_BY_CATEGORY)[PresetCategory][number];

/**
 * Outside slides the first id listed is the primary one, so the order of those lists matters: a
 * song gives 'lyrics'.
 */
export function primaryLayoutFor(category: PresetCategory): LayoutId {
  return category === 'slide' ? 'body' : LAYOUTS_BY_CATEGORY[category][0];
}

/** A livestream twin is what the stream shows while the projector shows its main layout. */
export function isLivestreamLayout(layoutId: string): boolean {
  return layoutId.endsWith(LIVESTREAM_ENDING);
}

export function mainLayoutOf(layoutId: string): string {
  return isLivestreamLayout(layoutId) ? layoutId.slice(0, -LIVESTREAM_ENDING.length) : layoutId;
}

/**
 * The ending is taken off before it is added, so 'verse-livestream' comes back unchanged instead
 * of gaining a second ending.
 */
export function livestreamLayoutOf(layoutId: string): string {
  return mainLayoutOf(layoutId) + LIVESTREAM_ENDING;
}
