/*
 * Draws the editor's toolbar: the way back, the name, the save status, undo and redo, shortcuts,
 * export and save. State of the document comes from the editor store through narrow selectors in
 * small components, so a typed name or a new history entry does not render the whole bar. Leaving,
 * saving and exporting are left to the host's callbacks.
 */
import { ArrowLeft, Keyboard, Redo2, Share, Undo2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, IconButton, SaveStatusIndicator, TextField } from '@/components/ui';
import { redo, undo } from '@/services/editor/commands/historyCommands';
import { selectIsDirty } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { shortcutTooltip } from '@/utils/editor/shortcuts';

const STATUS_TEXTS = { saved: 'All changes saved', error: "Couldn't save" };

function SaveStatus() {
  // The stored status can still be 'saved' when a new edit has made the document dirty. It is then
  // shown as idle, so that "All changes saved" does not stand beside unsaved work. 'saving' and
  // 'error' pass through even when the document is dirty.
  const status = useEditorStore((state) =>
    state.saveStatus === 'saved' && selectIsDirty(state) ? 'idle' : state.saveStatus,
  );

  return (
    <SaveStatusIndicator
      status={status}
      texts={STATUS_TEXTS}
      staysWhenSaved
      data-tour="preseteditor.save"
      className="px-1 whitespace-nowrap"
    />
  );
}

/**
 * Each keystroke goes straight into the store as typed, with no trimming and no check for an empty
 * name.
 */
function NameField() {
  const presetName = useEditorStore((state) => state.presetName);

  return (
    <TextField
      size="sm"
      aria-label="Preset name"
      placeholder="Enter preset name..."
      data-tour="preseteditor.name"
      className="w-64 shrink-0"
      value={presetName}
      onChange={(event) => useEditorStore.setState({ presetName: event.target.value })}
    />
  );
}

function HistoryButton({ direction }: { direction: 'undo' | 'redo' }) {
  // Selects whether the stack has entries, not the stack itself: going from 3 entries to 4 renders
  // nothing, going from 1 to 0 disables the button.
  const isAvailable = useEditorStore((state) => state.history[direction].length > 0);
  const isUndo = direction === 'undo';

  return (
    <IconButton
      size="sm"
      icon={isUndo ? Undo2 : Redo2}
      label={isAvailable ? `${isUndo ? 'Undo' : 'Redo'} last change` : `Nothing to ${direction}`}
      title={isAvailable ? shortcutTooltip(direction) : ''}
      data-tour={`preseteditor.${direction}`}
      disabled={!isAvailable}
      onClick={isUndo ? undo : redo}
    />
  );
}

function BackButton({ onClick }: { onClick(): void }) {
  return (
    <>
      <Button
        variant="ghost"
        size="sm"
        icon={ArrowLeft}
        aria-label="Back to Preset Manager"
        title="Back to Preset Manager"
        data-tour="preseteditor.back"
        onClick={onClick}
      >
        Back
      </Button>
      <span className="mr-1 h-5 w-px bg-default" />
    </>
  );
}

export interface EditorHeaderProps {
  onBack(): void;
  onSaveAndClose(): void;
  /** The export button shows only for a host that has somewhere to export to. */
  onExport?(): void;
  /**
   * Both parts show unless the host hides them, so a host that passes neither flag gets the full
   * header.
   */
  hideBack?: boolean;
  hideName?: boolean;
  /**
   * Placed between the shortcuts button and the export button.
   */
  headerAccessory?: ReactNode;
}

export function EditorHeader(props: EditorHeaderProps) {
  const { onBack, onSaveAndClose, onExport, hideBack, hideName, headerAccessory } = props;
  // Blocks saving before a document is loaded and a second press while a save is running. After a
  // failed save the status is 'error', so the button works again for another try. Unsaved changes
  // are not required, because the button also closes the editor.
  const canSave = useEditorStore((state) => state.isLoaded && state.saveStatus !== 'saving');

  return (
    <div
      role="banner"
      aria-label="Editor toolbar"
      className="flex h-13 shrink-0 items-center gap-2 border-b px-3"
    >
      <h2 id="ov-preset-editor-title" className="sr-only">
        Preset Editor
      </h2>
      {!hideBack && <BackButton onClick={onBack} />}
      {!hideName && <NameField />}

      <div className="ml-auto flex items-center gap-1">
        {/* First, so that the buttons stay under the pointer as its text comes and goes. */}
        <SaveStatus />
        <HistoryButton direction="undo" />
        <HistoryButton direction="redo" />
        <IconButton
          size="sm"
          icon={Keyboard}
          label="Keyboard shortcuts"
          title={shortcutTooltip('showShortcuts')}
          data-tour="preseteditor.shortcuts"
          onClick={() => useEditorStore.setState({ showShortcutsPanel: true })}
        />
        {headerAccessory}
        {onExport && (
          <Button size="sm" rightIcon={Share} data-tour="preseteditor.export" onClick={onExport}>
            Export Preset…
          </Button>
        )}
        <Button size="sm" className="ml-1" disabled={!canSave} onClick={onSaveAndClose}>
          Save and close
        </Button>
      </div>
    </div>
  );
}
