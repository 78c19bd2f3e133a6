/*
 * Lists the song's sections as cards that can be opened, reordered by dragging and added to. The
 * document and the uid of the open card live in the editor store, while only the dragged uid is
 * local. Starting a drag folds the open card and remembers the dragged one, which is then drawn in
 * an overlay; dropping it moves the card in the document. An empty song still shows a starter
 * card, which is always open.
 */
import { closestCenter, DndContext, type DragEndEvent, DragOverlay, MeasuringStrategy } from '@dnd-kit/core';
import { SortableContext, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { Plus } from 'lucide-react';
import { AnimatePresence } from 'motion/react';
import { memo, useMemo, useState } from 'react';
import { createPortal } from 'react-dom';
import { Button, useEscapeLayer } from '@/components/ui';
import { useSortSensors } from '@/hooks/workspace/useSortSensors';
import { changeDocument, expandCard, useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { addSection, moveCard, shownCardsOf } from '@/utils/songs/cardOperations';
import { mintCardUid } from '@/utils/songs/lyricDocument';
import { findVariantNotes } from '@/utils/songs/variantNotes';
import { HiddenSectionsStrip } from './HiddenSectionsStrip';
import { keepTextBoxFocus } from './keepTextBoxFocus';
import { LyricCardView } from './LyricCardView';
import { SortableLyricCard } from './SortableLyricCard';

/** The open card folds as a drag starts, which moves the others. */
const MEASURING = { droppable: { strategy: MeasuringStrategy.Always } };

/**
 * The uid is minted first, so that the new card can be opened by the same uid it was added with.
 */
function addAndOpenSection() {
  const uid = mintCardUid();
  changeDocument((lyrics) => addSection(lyrics, uid));
  expandCard(uid);
}

/** The song as a list of section cards. */
export const LyricBlockEditor = memo(function LyricBlockEditor() {
  const lyrics = useLyricEditorStore((state) => state.document);
  const expandedUid = useLyricEditorStore((state) => state.expandedUid);
  const dismissedUids = useLyricEditorStore((state) => state.dismissedVariantUids);
  const [draggedUid, setDraggedUid] = useState<string | null>(null);
  const sensors = useSortSensors();

  const cards = shownCardsOf(lyrics);
  // Judged by the stored cards, not the shown ones, because the starter is drawn while the song
  // has no cards of its own.
  const isStarter = lyrics.cards.length === 0;
  // Nothing matches while the dragged uid is null, so the overlay stays empty between drags.
  const dragged = cards.find(({ uid }) => uid === draggedUid);
  // Compares the sections with each other, so it runs again only when the list of cards changes,
  // not when a card is opened or dragged.
  const variantNotes = useMemo(() => findVariantNotes(lyrics.cards), [lyrics.cards]);

  // Escape ends the drag, and must not close the editor with it.
  useEscapeLayer(draggedUid !== null, () => setDraggedUid(null));

  // Over is null when the card is dropped on no target, and the order then stays as it was. The
  // drag library allows numbers as ids, hence the conversion to strings.
  function handleDragEnd({ active, over }: DragEndEvent) {
    setDraggedUid(null);
    if (over) changeDocument((current) => moveCard(current, String(active.id), String(over.id)));
  }

  return (
    <div data-tour="lyriceditor.canvas" className="min-h-0 flex-1 overflow-y-auto p-4 contain-strict">
      <HiddenSectionsStrip count={cards.filter((card) => card.isHidden).length} />

      <DndContext
        sensors={sensors}
        collisionDetection={closestCenter}
        measuring={MEASURING}
        onDragStart={({ active }) => {
          // Folding first gives the dragged card and its neighbours their small height, so that a
          // long open card does not have to be dragged past the others.
          expandCard(null);
          setDraggedUid(String(active.id));
        }}
        onDragCancel={() => setDraggedUid(null)}
        onDragEnd={handleDragEnd}
      >
        <SortableContext items={cards.map(({ uid }) => uid)} strategy={verticalListSortingStrategy}>
          <ol aria-label="Sections">
            <AnimatePresence initial={false}>
              {cards.map((card) => (
                <SortableLyricCard
                  key={card.uid}
                  card={card}
                  isStarter={isStarter}
                  isExpanded={isStarter || card.uid === expandedUid}
                  variantOf={dismissedUids.has(card.uid) ? undefined : variantNotes.get(card.uid)}
                />
              ))}
            </AnimatePresence>
          </ol>
        </SortableContext>

        {createPortal(
          <DragOverlay className="z-(--z-popover)!">
            {dragged && (
              <div inert className="rounded-md shadow-popover">
                <LyricCardView card={dragged} />
              </div>
            )}
          </DragOverlay>,
          document.body,
        )}
      </DndContext>

      <Button
        variant="ghost"
        size="sm"
        fullWidth
        icon={Plus}
        data-tour="lyriceditor.add-section"
        onMouseDown={keepTextBoxFocus}
        onClick={addAndOpenSection}
        className="h-9 border border-dashed border-strong text-secondary"
      >
        Add section
      </Button>
    </div>
  );
});
