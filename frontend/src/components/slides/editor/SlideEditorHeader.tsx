/*
 * Draws the bar above the slide editor, with the deck's name, save status, undo and redo, and the
 * close button. A deck opened from the library can be renamed and given another design here, and
 * both changes go through the editing object. A deck opened from the timeline shows its name as
 * plain text, with a note when the selected slide is tied to a library copy.
 */
import { Link2, X } from 'lucide-react';
import { useStore } from 'zustand';
import { PresetChoiceControl } from '@/components/presets/picker/PresetChoiceControl';
import { Heading, Icon, IconButton, SaveStatusIndicator } from '@/components/ui';
import { UndoRedoButtons } from '@/components/workspace/UndoRedoButtons';
import { renameDeck, setDeckPreset } from '@/services/library/deckEdits';
import { cardTitleOf } from '@/services/slides/editor/cardTexts';
import type { DeckEditing } from '@/services/slides/editor/DeckEditing';
import type { SlideCard, SlideDeckView } from '@/services/slides/editor/deckView';
import { DeckNameField } from './DeckNameField';

interface SlideEditorHeaderProps {
  editing: DeckEditing;
  deck: SlideDeckView;
  /**
   * Its sectionId decides whether the note about the library copy appears, so the note can change
   * with the selection.
   */
  selected: SlideCard;
  onClose(): void;
}

export function SlideEditorHeader({ editing, deck, selected, onClose }: SlideEditorHeaderProps) {
  // These undo and redo values are read only for their length, to enable the buttons. The steps
  // themselves are run by the methods of the same name on the editing object.
  const { status, undo, redo } = useStore(editing.store);
  // This stays undefined for a timeline deck even if the deck has a library entry, which keeps the
  // name and design controls out of the bar.
  const libraryDeck = deck.source === 'library' ? deck.library?.deck : undefined;

  // The design picker previews the first title that is not blank: if the first two slides have
  // none and the third says "Welcome", it shows "Welcome".
  return (
    <div className="flex h-14 shrink-0 items-center gap-3 border-b pr-3 pl-4">
      {libraryDeck ? (
        <>
          <DeckNameField
            name={deck.deckName}
            onRename={(name) => editing.saveDeckSetting(() => renameDeck(libraryDeck.id, name))}
          />
          <PresetChoiceControl
            kind="slide"
            size="bar"
            presetId={libraryDeck.presetId}
            previewText={deck.cards.map(({ slide }) => cardTitleOf(slide)).find(Boolean)}
            dataTour="slideeditor.deck-preset"
            onChange={(presetId) => editing.saveDeckSetting(() => setDeckPreset(libraryDeck.id, presetId))}
          />
        </>
      ) : (
        <>
          <Heading level={4} as="h3" truncate>
            {deck.deckName || 'Slides'}
          </Heading>
          {selected.sectionId && (
            <span
              data-tooltip="These slides are also saved in your Slides library. A change here changes both."
              className="flex shrink-0 items-center gap-1.5 text-caption text-secondary"
            >
              <Icon icon={Link2} size={14} />
              Changes here also update your library copy
            </span>
          )}
        </>
      )}

      <span className="flex-1" />
      <SaveStatusIndicator status={status} />
      <UndoRedoButtons
        tourPrefix="slideeditor."
        canUndo={undo.length > 0}
        canRedo={redo.length > 0}
        onUndo={() => editing.undo()}
        onRedo={() => editing.redo()}
      />
      <IconButton
        icon={X}
        size="sm"
        label="Close slide editor"
        title="Close"
        data-tour="slideeditor.close"
        onClick={onClose}
      />
    </div>
  );
}
