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

export function allowedSlideOps(
  { source, cards }: SlideDeckView,
  card: SlideCard,
): Record<SlideDeckOp['type'], boolean> {
  const isLibrary = source === 'library';

  return {
    add: true,
    duplicate: !card.locked,
    delete: !isLibrary || cards.length > 1,
    move: cards.some((other) => (isLibrary ? other.sectionId !== card.sectionId : other !== card)),
    setHidden: isLibrary,
    setLayout: card.editable && !card.sharedSection,
    setText: card.editable,
  };
}
