/*
 * Hosts the lyric editor dialog, from loading a song into the editor store to closing it again.
 * Opening seeds the store first and shows the dialog afterwards; header, cards, preview and footer
 * then all work on that shared draft. Closing by the dialog itself or by the header first settles
 * unsaved changes, while the footer closes directly. Undo keys and the guard for unsaved work are
 * active only while it is open.
 */
import { useEffect, useId, useLayoutEffect, useState } from 'react';
import { LibraryRoleNotice } from '@/components/library/LibraryRoleNotice';
import { Modal } from '@/components/ui';
import { useDraftSlides } from '@/hooks/songs/useDraftSlides';
import { useSongSelectNotices } from '@/hooks/songs/useSongSelectNotices';
import { useUndoKeys } from '@/hooks/workspace/useUndoKeys';
import { guardUnsavedWork } from '@/services/saving/unsavedWork';
import { settleBeforeClosing } from '@/services/songs/versionCommands';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import {
  redoLyricEdit,
  seedLyricEditor,
  undoLyricEdit,
  useLyricEditorStore,
} from '@/stores/songs/lyricEditorStore';
import { LyricBlockEditor } from './cards/LyricBlockEditor';
import { DuplicateSongWarning } from './DuplicateSongWarning';
import { LyricEditorFooter } from './LyricEditorFooter';
import { LyricEditorHeader } from './LyricEditorHeader';
import { LyricPreview } from './preview/LyricPreview';
import { SongDetailsFields } from './SongDetailsFields';
import { SaveChangesPrompt } from './versions/SaveChangesPrompt';

interface LyricImportModalProps {
  isOpen: boolean;
  /** Null for a new song. */
  editingSongId: string | null;
  onClose(): void;
}

/** The lyric editor. It needs the pronouncing dictionary to be loaded. */
export function LyricImportModal({ isOpen, editingSongId, onClose }: LyricImportModalProps) {
  const titleId = useId();
  // The dialog waits for its song, so that it never draws the one before.
  const [isSeeded, setSeeded] = useState(false);

  // A layout effect runs before the browser paints, so the store is filled before the dialog is
  // first seen. A change of song while the dialog is open seeds again.
  useLayoutEffect(() => {
    if (isOpen) seedLyricEditor(editingSongId ? SongLibraryClient.getSong(editingSongId) : null);
    else useLyricEditorStore.setState({ split: null });
    // Must come after the seeding, since this is what opens the dialog. On closing it turns false,
    // so the next opening waits for its own seeding.
    setSeeded(isOpen);
  }, [isOpen, editingSongId]);

  // The value that guardUnsavedWork returns is the effect's cleanup, so the guard lasts until the
  // dialog closes or unmounts.
  useEffect(() => (isOpen ? guardUnsavedWork(settleBeforeClosing) : undefined), [isOpen]);
  useUndoKeys(isOpen, { undo: undoLyricEdit, redo: redoLyricEdit });
  useSongSelectNotices();

  // Closes only if settling succeeds. Otherwise the editor stays open with its draft.
  async function leave() {
    if (await settleBeforeClosing()) onClose();
  }

  return (
    <Modal
      bare
      open={isSeeded}
      onClose={leave}
      closeOnBackdrop={false}
      size="lg"
      aria-labelledby={titleId}
      className="h-220"
    >
      <LyricEditorHeader titleId={titleId} onClose={leave} />
      <LibraryRoleNotice kind="song" localId={editingSongId} />
      <LyricEditorBody onClose={onClose} />
      <SaveChangesPrompt />
    </Modal>
  );
}

/**
 * Gets the plain onClose, not leave, so the footer's Cancel and a finished save close without
 * settling again.
 */
function LyricEditorBody({ onClose }: Pick<LyricImportModalProps, 'onClose'>) {
  const slides = useDraftSlides();
  const isNewSong = useLyricEditorStore((state) => state.songId === null);
  // Each seeding has a starter card of its own.
  const seeding = useLyricEditorStore((state) => state.document.starter.uid);

  return (
    <>
      <div className="grid min-h-0 flex-1 grid-cols-2">
        <div className="flex min-h-0 min-w-0 flex-col border-r">
          <SongDetailsFields />
          <LyricBlockEditor key={seeding} />
        </div>
        <LyricPreview slides={slides} />
      </div>

      {isNewSong && <DuplicateSongWarning slides={slides} />}
      <LyricEditorFooter isEmpty={slides.length === 0} onClose={onClose} />
    </>
  );
}
