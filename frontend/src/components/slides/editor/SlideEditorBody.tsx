/*
 * Holds the open slide editor: a header, a grid of cards and, above the grid, the one slide being
 * edited. A single DeckEditing object lives as long as the component, and the deck view and
 * selected index are derived from it. Opening a card selects it and switches the view; closing
 * goes back to the grid first and then out of the editor.
 */
import { useEffect, useState } from 'react';
import { LibraryRoleNotice } from '@/components/library/LibraryRoleNotice';
import { useEscapeLayer, usePresence } from '@/components/ui';
import { SLIDE_EDITOR_TITLE_ID } from '@/components/workspace/SlideEditorModalHost';
import { useSelectedIndex } from '@/hooks/slides/useSelectedIndex';
import { useSlideDeck } from '@/hooks/slides/useSlideDeck';
import { STAGE_MOTION_MS } from '@/hooks/slides/useStageMotion';
import { useUndoKeys } from '@/hooks/workspace/useUndoKeys';
import { DeckEditing } from '@/services/slides/editor/DeckEditing';
import type { SlideEditorTarget } from '@/stores/workspace/modalsSlice';
import { createRendererLogger } from '@/utils/logger';
import { undoRedoKey } from '@/utils/undoKeys';
import { endInlineEdit } from './editorDom';
import { SlideGrid } from './grid/SlideGrid';
import { SlideEditorHeader } from './SlideEditorHeader';
import { OpenSlideView } from './stage/OpenSlideView';

const log = createRendererLogger('SlideEditor');

interface SlideEditorBodyProps {
  target: SlideEditorTarget;
  /** False while the dialog fades out. */
  isOpen: boolean;
  onClose(): void;
}

export function SlideEditorBody({ target, isOpen, onClose }: SlideEditorBodyProps) {
  // The initializer runs once per mount, so a new target takes effect only through a remount.
  // SlideEditorHost forces that with its key.
  const [editing] = useState(() => new DeckEditing(target));
  // Both slide views show the same stage, but only "slide-from-card" makes it grow out of a card.
  // A slide opened directly from the timeline has no such start.
  const [view, setView] = useState<'grid' | 'slide' | 'slide-from-card'>(
    target.kind === 'timeline' && target.openSlide ? 'slide' : 'grid',
  );

  const deck = useSlideDeck(editing);
  const index = useSelectedIndex(editing, deck.cards);
  const card = deck.cards[index];
  const isSlideOpen = view !== 'grid';
  // The stage can stay drawn after the view is back on the grid, and it is told then that it is
  // closing.
  const isSlideDrawn = usePresence(isSlideOpen, STAGE_MOTION_MS);
  // Once the dialog is fading out, a missing card must not trigger another close.
  const hasNothingToEdit = isOpen && !card;

  function closeSlide() {
    // Leaving the box first hands over the typed words while the stage is still there.
    endInlineEdit();
    setView('grid');
  }

  function closeEditor() {
    endInlineEdit();
    onClose();
  }

  useUndoKeys(isOpen, { undo: () => editing.undo(), redo: () => editing.redo() }, undoRedoKey);
  // Escape goes back one level at a time, from slide to grid and from grid to closed.
  useEscapeLayer(isOpen, isSlideOpen ? closeSlide : closeEditor, 'dialog');

  // Closing changes the parent's state, so it waits for an effect instead of happening during
  // render.
  useEffect(() => {
    if (!hasNothingToEdit) return;

    log.warn('Slide editor closed: nothing to edit for that deck', editing.target);
    onClose();
  }, [hasNothingToEdit, editing, onClose]);

  if (!card) return null;

  return (
    <>
      <h2 id={SLIDE_EDITOR_TITLE_ID} className="sr-only">
        Edit slides
      </h2>
      <SlideEditorHeader editing={editing} deck={deck} selected={card} onClose={closeEditor} />
      {deck.library && (
        <LibraryRoleNotice
          kind="slide"
          localId={deck.library.deck.id}
          isInService={deck.source === 'timeline'}
        />
      )}

      <div className="relative isolate min-h-0 flex-1 bg-surface-0">
        <SlideGrid
          editing={editing}
          deck={deck}
          selectedKey={card.key}
          isCovered={isSlideOpen}
          onOpen={(key) => {
            // Selecting comes first, because the stage shows the selected card.
            editing.select(key);
            setView('slide-from-card');
          }}
        />
        {isSlideDrawn && (
          <OpenSlideView
            editing={editing}
            deck={deck}
            card={card}
            isClosing={!isSlideOpen}
            growsFromCard={view === 'slide-from-card'}
            onDone={closeSlide}
          />
        )}
      </div>
    </>
  );
}
