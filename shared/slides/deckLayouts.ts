/*
 * Names the layouts of a deck slide and maps a stored layout, which may be any text, to one of
 * them.
 */
import type { TextElementType } from './textElement';

export const DECK_LAYOUTS = ['title', 'body', 'quote', 'passage'] as const;

export type DeckLayout = (typeof DECK_LAYOUTS)[number];

export const DECK_LAYOUT_NAMES: Record<DeckLayout, string> = {
  title: 'Title',
  body: 'Body',
  quote: 'Quote',
  passage: 'Passage',
};

/** The element that leads a slide of each layout. */
export const LEADING_TYPES: Record<DeckLayout, TextElementType> = {
  title: 'title',
  body: 'sub_point',
  quote: 'quote',
  passage: 'scripture',
};

export function deckLayoutOf({ layout }: { layout?: string }): DeckLayout {
  // "verse" is read as "passage"; a missing or unknown layout falls back to "body".
  return DECK_LAYOUTS.find((known) => known === layout) ?? (layout === 'verse' ? 'passage' : 'body');
}
