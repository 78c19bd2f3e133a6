/*
 * Shows the deck as a grid of cards that can be opened, reordered by drag and walked with the
 * arrow keys. The deck and the selected key come in as props, and changes go out through editing,
 * so local state covers just the card in the hand and the order of a fresh drop. Keys, numbers and
 * drag positions are all taken from the displayed order, not from the deck's own. A drop selects
 * the card, shows the new order at once and then waits for the move operation. A change of
 * selection, from whatever source, scrolls to the card and focuses it.
 */
import { closestCenter, DndContext, type DragEndEvent, DragOverlay } from '@dnd-kit/core';
import { arrayMove, rectSortingStrategy, SortableContext } from '@dnd-kit/sortable';
import { countOf } from '@shared/utils/countOf';
import { Plus } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { Icon, useEscapeLayer } from '@/components/ui';
import { useSortSensors } from '@/hooks/workspace/useSortSensors';
import type { DeckEditing } from '@/services/slides/editor/DeckEditing';
import { allowedSlideOps } from '@/services/slides/editor/deckOps';
import type { SlideDeckView } from '@/services/slides/editor/deckView';
import { computeReorderMove } from '@/utils/timeline/drag/reorder';
import { dragSpeechFor } from '@/utils/workspace/dragSpeech';
import { findCardButton } from '../editorDom';
import { CardFace } from './CardFace';
import { DeckCard } from './DeckCard';

interface SlideGridProps {
  editing: DeckEditing;
  deck: SlideDeckView;
  selectedKey: string;
  /** The open slide lies over the grid. */
  isCovered: boolean;
  onOpen(key: string): void;
}

/**
 * The grid stays mounted but inert while it is covered. The drag overlay is portalled to the body,
 * outside this scrolling container. The add button sends the key of the last card shown, or
 * selectedKey when there are no cards.
 */
export function SlideGrid({ editing, deck, selectedKey, isCovered, onOpen }: SlideGridProps) {
  const gridRef = useRef<HTMLDivElement>(null);
  const sensors = useSortSensors();
  const [draggedKey, setDraggedKey] = useState<string | null>(null);
  // A dropped card shows in its new place while its move still waits for an earlier save.
  const [droppedOrder, setDroppedOrder] = useState<string[] | null>(null);

  // Sorting makes a copy, so the deck's own array keeps its order.
  const cards = droppedOrder
    ? deck.cards.toSorted((a, b) => droppedOrder.indexOf(a.key) - droppedOrder.indexOf(b.key))
    : deck.cards;
  const keys = cards.map(({ key }) => key);
  const dragged = cards.find(({ key }) => key === draggedKey);

  useEscapeLayer(draggedKey !== null, () => setDraggedKey(null));

  // Runs again when isCovered changes, so uncovering the grid puts focus back on the selected
  // card. The focus call does not scroll, because scrollIntoView has already moved the grid as
  // little as needed.
  useEffect(() => {
    const button = findCardButton(selectedKey);
    button?.scrollIntoView({ block: 'nearest' });
    if (!isCovered) button?.focus({ preventScroll: true });
  }, [selectedKey, isCovered]);

  async function handleDragEnd({ active, over }: DragEndEvent) {
    setDraggedKey(null);
    const key = String(active.id);
    // A drop outside any target has a null over, which ends here just like a drop that computes no
    // move.
    const move = over && computeReorderMove(keys, key, String(over.id));
    if (!move) return;

    // With keys a, b, c, d, moving a from 0 to 2 gives b, c, a, d. The key after the new place is
    // d, so beforeKey is d; a card dropped last has nothing after it and sends null.
    const order = arrayMove(keys, move.fromIndex, move.toIndex);

    editing.select(key);
    setDroppedOrder(order);
    await editing.runOp({ type: 'move', key, beforeKey: order[move.toIndex + 1] ?? null });
    // Compares by identity: if a second drop set its own order during the wait, this earlier move
    // must not clear it.
    setDroppedOrder((latest) => (latest === order ? null : latest));
  }

  // Stands aside while a card is dragged, since the arrow keys then move that card, and while a
  // modifier key is held.
  function stepSelection(event: KeyboardEvent, from: number) {
    if (!gridRef.current || draggedKey || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey)
      return;

    // The computed style lists the real track widths, such as "300px 300px 300px", so the count
    // follows the responsive layout: three here.
    const columns = getComputedStyle(gridRef.current).gridTemplateColumns.split(' ').length;
    // Keys other than the arrows look up undefined and are left alone. In three columns, ArrowDown
    // from index 1 leads to index 4.
    const step = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns }[event.key];
    if (!step) return;

    // Comes before the range check so that an arrow at the edge of the grid does not scroll it
    // either. An index outside the list finds no key, and the selection stays.
    event.preventDefault();
    const key = keys[from + step];
    if (key) editing.select(key);
  }

  return (
    <div inert={isCovered} className="@container h-full scroll-py-5 overflow-y-auto px-5 pb-5">
      <div className="flex h-12 items-center justify-between text-control text-secondary">
        <p>Click a slide to change its words. Drag a slide to move it.</p>
        <p>{countOf(cards.length, 'slide')}</p>
      </div>

      <DndContext
        sensors={sensors}
        collisionDetection={closestCenter}
        accessibility={dragSpeechFor(keys, { noun: 'slide', hint: 'Press Enter to open the slide. ' })}
        onDragStart={({ active }) => setDraggedKey(String(active.id))}
        onDragCancel={() => setDraggedKey(null)}
        onDragEnd={handleDragEnd}
      >
        <div
          ref={gridRef}
          role="group"
          aria-label="Slides"
          data-tour="slideeditor.strip"
          className="grid grid-cols-2 gap-4 @min-[760px]:grid-cols-3"
        >
          <SortableContext items={keys} strategy={rectSortingStrategy}>
            {cards.map((card, index) => (
              <DeckCard
                key={card.key}
                editing={editing}
                card={card}
                number={index + 1}
                allowed={allowedSlideOps(deck, card)}
                isSelected={card.key === selectedKey}
                onOpen={() => onOpen(card.key)}
                onArrowKey={(event) => stepSelection(event, index)}
              />
            ))}
          </SortableContext>

          <button
            type="button"
            onClick={() => editing.runOp({ type: 'add', key: keys.at(-1) ?? selectedKey })}
            className="flex min-h-40 flex-col items-center justify-center gap-2 rounded-md border border-dashed border-strong text-control font-medium text-secondary transition-colors hover:bg-hover hover:text-primary"
          >
            <Icon icon={Plus} size="md" />
            Add slide
          </button>
        </div>

        {createPortal(
          <DragOverlay dropAnimation={null} className="z-(--z-popover)!">
            {dragged && (
              <div inert className="rounded-md shadow-popover">
                <CardFace card={dragged} number={cards.indexOf(dragged) + 1} isSelected />
              </div>
            )}
          </DragOverlay>,
          document.body,
        )}
      </DndContext>
    </div>
  );
}
