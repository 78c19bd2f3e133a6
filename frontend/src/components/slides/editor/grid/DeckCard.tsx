/*
 * Makes one slide in the grid selectable, sortable and openable, and gives it a menu of
 * operations. A transparent button covers the whole card and takes clicks, drags and keys, while
 * the layout and menu controls sit above it. Menu choices run as operations on the shared editing
 * object, addressed by the card's key, and the allowed set decides which are offered or enabled.
 */
import { Copy, Ellipsis, Eye, EyeOff, Plus, Trash2 } from 'lucide-react';
import { type KeyboardEvent, type MouseEvent, useState } from 'react';
import { ContextMenu, cn, IconButton } from '@/components/ui';
import { useTimelineSortable } from '@/hooks/timeline/useTimelineSortable';
import { cardTitleOf } from '@/services/slides/editor/cardTexts';
import type { DeckEditing } from '@/services/slides/editor/DeckEditing';
import type { allowedSlideOps } from '@/services/slides/editor/deckOps';
import type { SlideCard } from '@/services/slides/editor/deckView';
import { confirmAndDeleteCard } from '../deleteCard';
import { findCardButton } from '../editorDom';
import { LayoutControl } from '../layouts/LayoutControl';
import { CardFace } from './CardFace';

interface DeckCardProps {
  editing: DeckEditing;
  card: SlideCard;
  number: number;
  allowed: ReturnType<typeof allowedSlideOps>;
  isSelected: boolean;
  onOpen(): void;
  onArrowKey(event: KeyboardEvent): void;
}

export function DeckCard({ editing, card, number, allowed, isSelected, onOpen, onArrowKey }: DeckCardProps) {
  const { key, hidden } = card;
  // The menu is placed at this point in viewport coordinates, and null means that it is closed.
  const [menuPoint, setMenuPoint] = useState<{ x: number; y: number } | null>(null);
  const { sortable, sortableProps, isDragging } = useTimelineSortable({
    id: key,
    disabled: !allowed.move,
    dragStyle: 'flip',
  });
  // The covering button has no text of its own, so it needs this name, for example "Slide 3,
  // Welcome, hidden". Empty parts are left out.
  const name = [`Slide ${number}`, cardTitleOf(card.slide), hidden && 'hidden'].filter(Boolean).join(', ');

  function openMenu(x: number, y: number) {
    // Opening the menu selects the card first, so the selection matches the slide the menu acts
    // on.
    editing.select(key);
    // The menu gives the focus back to where it was.
    findCardButton(key)?.focus({ preventScroll: true });
    setMenuPoint({ x, y });
  }

  // A key press has no pointer position, so the menu opens at the bottom left corner of the
  // element that handled the event. For the keyboard that is the button covering the card.
  function openMenuBelow({ currentTarget }: MouseEvent | KeyboardEvent) {
    const { left, bottom } = currentTarget.getBoundingClientRect();
    openMenu(left, bottom);
  }

  function handleKeyDown(event: KeyboardEvent) {
    if (event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey)) {
      event.preventDefault();
      openMenuBelow(event);
    } else if (event.key.startsWith('Arrow')) {
      onArrowKey(event);
    } else {
      // The button's onKeyDown comes after the spread listeners and replaces theirs, so the
      // remaining keys must be forwarded here or the sortable would not receive them.
      sortable.listeners?.onKeyDown?.(event);
    }
  }

  // Only the selected card's button can be reached with Tab, and arrow keys are passed to the
  // parent. The button lies at z-1 and the caption controls at z-2, without which the button would
  // take their clicks.
  return (
    <div
      ref={sortableProps.ref}
      style={sortableProps.style}
      data-deck-card={key}
      className={cn('group relative min-w-0 motion-reduce:transition-none!', isDragging && 'opacity-0')}
    >
      <button
        ref={sortable.setActivatorNodeRef}
        type="button"
        data-card-button
        data-modal-autofocus={isSelected || undefined}
        aria-label={name}
        aria-current={isSelected}
        aria-describedby={sortable.attributes['aria-describedby']}
        tabIndex={isSelected ? 0 : -1}
        {...sortable.listeners}
        onKeyDown={handleKeyDown}
        onClick={onOpen}
        onContextMenu={(event) => {
          event.preventDefault();
          openMenu(event.clientX, event.clientY);
        }}
        className="absolute inset-0 z-1 rounded-md outline-offset-3"
      />

      <CardFace card={card} number={number} isSelected={isSelected}>
        <div className="relative z-2 flex items-center gap-0.5">
          {allowed.setLayout && <LayoutControl editing={editing} card={card} look="chip" />}
          <IconButton
            icon={Ellipsis}
            size="xs"
            label={`More for slide ${number}`}
            title="More"
            tabIndex={-1}
            aria-haspopup="menu"
            data-tour="slideeditor.slide-menu"
            onClick={openMenuBelow}
          />
        </div>
      </CardFace>

      <ContextMenu
        position={menuPoint}
        onClose={() => setMenuPoint(null)}
        ariaLabel="Slide menu"
        items={[
          { label: 'New slide', icon: Plus, onSelect: () => editing.runOp({ type: 'add', key }) },
          {
            label: 'Duplicate',
            icon: Copy,
            disabled: !allowed.duplicate,
            onSelect: () => editing.runOp({ type: 'duplicate', key }),
          },
          allowed.setHidden && {
            label: hidden ? 'Show slide' : 'Hide slide',
            icon: hidden ? Eye : EyeOff,
            // The new value is the opposite of the one rendered, so the action matches the label
            // the user saw.
            onSelect: () => editing.runOp({ type: 'setHidden', key, hidden: !hidden }),
          },
          { type: 'separator' },
          {
            label: 'Delete…',
            icon: Trash2,
            danger: true,
            disabled: !allowed.delete,
            onSelect: () => confirmAndDeleteCard(editing, key, number),
          },
        ]}
      />
    </div>
  );
}
