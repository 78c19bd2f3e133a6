/*
 * Offers duplicate, hide or show, and delete for the open slide, as far as the deck's rules allow.
 * Duplicating and hiding run an operation at once, whereas deleting goes through a confirmation.
 */
import { Copy, Eye, EyeOff, Trash2 } from 'lucide-react';
import { Button } from '@/components/ui';
import type { DeckEditing } from '@/services/slides/editor/DeckEditing';
import { allowedSlideOps } from '@/services/slides/editor/deckOps';
import type { SlideCard, SlideDeckView } from '@/services/slides/editor/deckView';
import { confirmAndDeleteCard } from '../deleteCard';

export function SlideActions({
  editing,
  deck,
  card,
}: {
  editing: DeckEditing;
  deck: SlideDeckView;
  card: SlideCard;
}) {
  const { key, hidden } = card;
  // Asked anew on each render, so the buttons follow the deck. A forbidden duplicate or delete
  // stays visible but disabled; a forbidden hide is left out. The delete call also gets the
  // slide's number, counted from 1: index 2 is slide 3.
  const allowed = allowedSlideOps(deck, card);

  return (
    <div className="flex gap-1">
      <Button
        variant="ghost"
        size="sm"
        icon={Copy}
        disabled={!allowed.duplicate}
        data-tour="slideeditor.duplicate"
        onClick={() => editing.runOp({ type: 'duplicate', key })}
      >
        Duplicate
      </Button>
      {allowed.setHidden && (
        <Button
          variant="ghost"
          size="sm"
          icon={hidden ? Eye : EyeOff}
          data-tour="slideeditor.hide"
          onClick={() => editing.runOp({ type: 'setHidden', key, hidden: !hidden })}
        >
          {hidden ? 'Show' : 'Hide'}
        </Button>
      )}
      <Button
        variant="ghost"
        size="sm"
        icon={Trash2}
        disabled={!allowed.delete}
        data-tour="slideeditor.delete"
        onClick={() => confirmAndDeleteCard(editing, key, deck.cards.indexOf(card) + 1)}
      >
        Delete
      </Button>
    </div>
  );
}
