/*
 * Draws the top row of the lyric editor: title, version menu, undo and redo, Smart Split and
 * close. It reads the editor store through narrow selectors and sends edits back through the
 * store's own functions, so it holds no copy of the draft. Closing is left to the callback it is
 * given.
 */
import { ORIGINAL_VERSION_ID } from '@shared/song/versions';
import { Sparkles, X } from 'lucide-react';
import { Button, Heading, IconButton, TextField } from '@/components/ui';
import { UndoRedoButtons } from '@/components/workspace/UndoRedoButtons';
import { useOpenVersion } from '@/hooks/songs/useOpenVersion';
import { splitOpenSong } from '@/services/songs/smartSplit/splitOpenSong';
import {
  changeDetails,
  redoLyricEdit,
  undoLyricEdit,
  useLyricEditorStore,
} from '@/stores/songs/lyricEditorStore';
import { VersionDropdown } from './versions/VersionDropdown';

export function LyricEditorHeader({ titleId, onClose }: { titleId: string; onClose(): void }) {
  const open = useOpenVersion();
  const title = useLyricEditorStore((state) => state.details.title);
  const isNewSong = useLyricEditorStore((state) => state.songId === null);
  // The title can be edited only while the original version is open. In the others the field is
  // read-only and its tooltip points to Original.
  const isTitleLocked = useLyricEditorStore((state) => state.versionId !== ORIGINAL_VERSION_ID);
  // Typing that is not yet part of the history can be undone too. With an empty past and one card
  // being typed in, undo is already enabled.
  const canUndo = useLyricEditorStore((state) => state.past.length > 0 || state.typing !== null);
  const canRedo = useLyricEditorStore((state) => state.future.length > 0);

  return (
    <div className="flex h-14 shrink-0 items-center gap-3 border-b pr-3 pl-4">
      <Heading id={titleId} level={4} as="h2" className="shrink-0">
        {isNewSong ? 'New Song' : 'Edit Song'}
      </Heading>

      <TextField
        size="sm"
        aria-label="Song title"
        placeholder="Song title..."
        data-tour="lyriceditor.title"
        data-tooltip={isTitleLocked ? 'Change the title in Original' : undefined}
        readOnly={isTitleLocked}
        value={title}
        onChange={(event) => changeDetails({ title: event.target.value })}
        className="w-96 min-w-0"
      />
      {open && <VersionDropdown open={open} />}

      <span className="flex-1" />
      <UndoRedoButtons
        tourPrefix="lyriceditor."
        canUndo={canUndo}
        canRedo={canRedo}
        onUndo={undoLyricEdit}
        onRedo={redoLyricEdit}
      />
      {window.appAPI.cloudSettings?.smartFeaturesUrl && <SmartSplitButton />}
      <IconButton icon={X} size="sm" label="Close" data-tour="lyriceditor.close" onClick={onClose} />
    </div>
  );
}

/**
 * Shown only when the cloud settings hold an address for the smart features.
 */
function SmartSplitButton() {
  // A split in progress lives in the store, not in this button, so closing the editor can clear it
  // from outside.
  const isSplitting = useLyricEditorStore((state) => state.split !== null);
  // Looks at the typing as well as the document, since typed text is held apart at first. An empty
  // document with "Amazing grace" being typed enables the button, while spaces alone do not.
  const isEmpty = useLyricEditorStore(
    ({ document, typing }) => !document.text.trim() && !typing?.text.trim(),
  );

  return (
    <Button
      size="sm"
      variant="secondary"
      icon={Sparkles}
      loading={isSplitting}
      disabled={isEmpty}
      data-tour="lyriceditor.smart-split"
      onClick={splitOpenSong}
    >
      {isSplitting ? 'Splitting...' : 'Smart Split'}
    </Button>
  );
}
