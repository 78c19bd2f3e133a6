/*
 * Shows the name of a slide's current layout on a trigger button and opens a popover with the
 * layout picker. The open state lives here, while the layout itself is read from the card, so the
 * name changes once the deck does. A pick closes the popover and sends a setLayout operation for
 * the card's key.
 */
import { DECK_LAYOUT_NAMES, deckLayoutOf } from '@shared/slides/deckLayouts';
import { ChevronDown, LayoutTemplate } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button, Popover } from '@/components/ui';
import type { DeckEditing } from '@/services/slides/editor/DeckEditing';
import type { SlideCard } from '@/services/slides/editor/deckView';
import { LayoutPicker } from './LayoutPicker';

interface LayoutControlProps {
  editing: DeckEditing;
  card: SlideCard;
  /** A chip on a card of the grid, or the button of the open slide. */
  look: 'chip' | 'button';
  /**
   * Holds the popover shut whatever isOpen says, and gives the wrapper a tooltip with the reason.
   */
  disabled?: boolean;
}

/** Names the slide's layout, and opens the picker of the others. */
export function LayoutControl({ editing, card, look, disabled = false }: LayoutControlProps) {
  const [isOpen, setOpen] = useState(false);
  const triggerRef = useRef<HTMLButtonElement>(null);
  const name = DECK_LAYOUT_NAMES[deckLayoutOf(card.slide)];

  // Serves both dismissal and a pick. Focus goes back to the trigger, as it would otherwise be
  // lost with the popover's content.
  function close() {
    setOpen(false);
    triggerRef.current?.focus();
  }

  // Shared by both looks, which hang on the same ref. The const assertion keeps values such as
  // 'sm' as literal types for the button's props.
  const trigger = {
    ref: triggerRef,
    size: 'sm',
    rightIcon: ChevronDown,
    'aria-haspopup': 'dialog',
    'aria-expanded': isOpen,
    onClick: () => setOpen(!isOpen),
  } as const;

  return (
    <div
      data-tooltip={
        disabled ? 'Bible words and slides that share a Bible verse keep their layout.' : undefined
      }
      className="flex"
    >
      {look === 'chip' ? (
        <Button
          {...trigger}
          variant="ghost"
          aria-label={`Layout for this slide: ${name}`}
          tabIndex={-1}
          data-tour="slideeditor.card-layout"
          className="h-6 gap-0.5 pr-1 pl-2 text-caption text-secondary"
        >
          {name}
        </Button>
      ) : (
        <Button
          {...trigger}
          variant="secondary"
          icon={LayoutTemplate}
          disabled={disabled}
          data-tour="slideeditor.layout"
        >
          <span className="font-normal text-secondary">Layout</span> {name}
        </Button>
      )}

      <Popover
        isOpen={isOpen && !disabled}
        onClose={close}
        triggerRef={triggerRef}
        minWidth={680}
        align="end"
        ariaLabel="Layout for this slide"
        panelClassName="p-4"
      >
        <LayoutPicker
          slide={card.slide}
          onPick={(layout) => {
            // Closes first and does not await the operation, so the popover does not stay open
            // during a save.
            close();
            void editing.runOp({ type: 'setLayout', key: card.key, layout });
          }}
        />
      </Popover>
    </div>
  );
}
