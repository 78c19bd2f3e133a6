/*
 * Holds the icon and color of each item kind, and derives glyphs and tints from that one table for
 * the cards and headers.
 */
import { isGroup, type TimelineItem } from '@shared/timeline/queries';
import { BookOpen, Film, Image, Layers, type LucideIcon, Music, Presentation } from 'lucide-react';
import type { ItemSummary } from '@/utils/timeline/itemTexts';

export const KIND_LOOKS: Record<ItemSummary['kind'], { icon: LucideIcon; color: string }> = {
  song: { icon: Music, color: 'var(--color-song)' },
  scripture: { icon: BookOpen, color: 'var(--color-scripture)' },
  media: { icon: Image, color: 'var(--color-media)' },
  slide: { icon: Presentation, color: 'var(--color-slide)' },
  mixed: { icon: Layers, color: 'var(--color-mixed)' },
};

/**
 * A single video gets the film icon whatever its kind; a group keeps its kind's icon.
 */
export function glyphOf(item: TimelineItem, kind: ItemSummary['kind']): LucideIcon {
  return !isGroup(item) && item.mediaType === 'video' ? Film : KIND_LOOKS[kind].icon;
}

/**
 * tintOf('song', 16) gives `color-mix(in srgb, var(--color-song) 16%, transparent)`.
 */
export function tintOf(kind: ItemSummary['kind'], percent: number): string {
  return `color-mix(in srgb, ${KIND_LOOKS[kind].color} ${percent}%, transparent)`;
}
