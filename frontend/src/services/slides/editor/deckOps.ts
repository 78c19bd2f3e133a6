import type { DeckLayout } from '@shared/slides/deckLayouts';
import type { BoxRole } from './boxRoles';
import type { SlideCard, SlideDeckView } from './deckView';

/** One change to a deck. `key` names the card that it is made to, or for "add" the one it follows. */
export type SlideDeckOp = { key: string } & (
  | { type: 'add' }
  | { type: 'duplicate' }
  | { type: 'delete' }
  | { type: 'move'; beforeKey: string | null }
  | { type: 'setHidden'; hidden: boolean }
  | { type: 'setLayout'; layout: DeckLayout }
  | { type: 'setText'; role: BoxRole; text: string }
);

/** A section's own words and its verses have a card each. */
export const isOfSameSection = (a: SlideCard, b: SlideCard) =>
  a === b || (a.sectionId !== undefined && a.sectionId === b.sectionId);

/**
 * The card before which a card goes when it is dropped before `beforeKey`; null for the end. The cards of a section move
 * together, and nothing comes between those of another: it goes behind them on its way down, and before them on its way up.
 */
export function dropPlaceOf(
  cards: readonly SlideCard[],
  card: SlideCard,
  beforeKey: string | null,
): string | null {
  const dropPoint = beforeKey === null ? cards.length : cards.findIndex(({ key }) => key === beforeKey);
  const others = cards.filter((other) => !isOfSameSection(other, card));
  const next = cards.slice(dropPoint).find((other) => others.includes(other));
  if (!next) return null;

  const place = others.indexOf(next);
  const previous = others[place - 1];
  if (!previous || !isOfSameSection(previous, next)) return next.key;

  const isOutside = (other: SlideCard) => !isOfSameSection(other, next);
  const isGoingDown = dropPoint > cards.indexOf(card);
  const target = isGoingDown
    ? others.slice(place).find(isOutside)
    : others[others.slice(0, place).findLastIndex(isOutside) + 1];
  return target?.key ?? null;
}

export function allowedSlideOps(
  { source, cards }: SlideDeckView,
  card: SlideCard,
): Record<SlideDeckOp['type'], boolean> {
  const isLibrary = source === 'library';

  return {
    add: true,
    duplicate: !card.locked,
    delete: !isLibrary || cards.length > 1,
    move: cards.some((other) => !isOfSameSection(other, card)),
    setHidden: isLibrary,
    setLayout: card.editable && !card.sharedSection,
    setText: card.editable,
  };
}
