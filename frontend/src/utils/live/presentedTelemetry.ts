/*
 * Reduces a presentable to a short label for its kind and the id of its preset.
 */
import type { Presentable, PresentableKind } from '@/utils/timeline/navigation/projection';

const KIND_LABELS: Record<PresentableKind, string> = {
  songTitle: 'song',
  songLyrics: 'song',
  groupChild: 'group',
  verse: 'verse',
  media: 'media',
  slide: 'slide',
};

export function toSlideKindLabel(kind: PresentableKind): string {
  return KIND_LABELS[kind];
}

export function presetIdOf(item: Presentable): string | null {
  // An empty id becomes null too, like a missing one.
  return item.originalSlide.presetId || null;
}
