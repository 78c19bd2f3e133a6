/*
 * Mounts the lyric editor on demand and keeps it mounted after the first opening, so later
 * openings need no new load.
 */
import { ensurePronunciations } from '@shared/song/phonetics/pronunciation';
import { Suspense, useState } from 'react';
import { loadOnDemand } from '@/components/ui';
import { LazyEditorBoundary } from '@/components/workspace/LazyEditorBoundary';
import { useSongEditorStore } from '@/stores/library/songEditorStore';

const LyricImportModal = loadOnDemand(async () => {
  // Both loads run side by side, and the component is handed over only when both are done. Only
  // the module is used here; the dictionary is just awaited.
  const [editor] = await Promise.all([import('./LyricImportModal'), ensurePronunciations()]);
  return editor.LyricImportModal;
});

/** Loads the lyric editor, and the dictionary it cuts slides with, when a song is first opened. */
export function SongEditorHost() {
  const { isOpen, editingSongId, close } = useSongEditorStore();
  const [wasOpened, setWasOpened] = useState(isOpen);
  // Setting state while rendering makes React render again at once, without first painting an
  // empty result. The flag is never reset, so a closed editor stays mounted and can run its own
  // closing steps.
  if (isOpen && !wasOpened) setWasOpened(true);
  if (!wasOpened) return null;

  return (
    <LazyEditorBoundary open={isOpen} onClose={close}>
      <Suspense>
        <LyricImportModal isOpen={isOpen} editingSongId={editingSongId} onClose={close} />
      </Suspense>
    </LazyEditorBoundary>
  );
}
