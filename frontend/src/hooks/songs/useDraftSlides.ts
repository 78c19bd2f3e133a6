/*
 * Merges the stored lyric document with the text still being typed and cuts the result into
 * slides. A change in the open box reaches them after 300 ms without another, while a change of
 * the document counts at the next render.
 */
import type { LyricSlide } from '@shared/song/song';
import { startTransition, useEffect, useMemo, useState } from 'react';
import { useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { editCard } from '@/utils/songs/cardOperations';
import { slidesOfDocument } from '@/utils/songs/lyricDocument';

const TYPING_PAUSE_MS = 300;

/** The slides that a save would store. They follow the open text box whenever the typing pauses. */
export function useDraftSlides(): LyricSlide[] {
  const document = useLyricEditorStore((state) => state.document);
  const [typed, setTyped] = useState(() => useLyricEditorStore.getState().typing);

  useEffect(() => {
    let timer: number | undefined;

    const unsubscribe = useLyricEditorStore.subscribe(({ typing }, before) => {
      if (typing === before.typing) return;

      // A timer left from an earlier keystroke would otherwise lay its old text over the document
      // after the box has closed.
      clearTimeout(timer);
      if (typing) timer = window.setTimeout(() => startTransition(() => setTyped(typing)), TYPING_PAUSE_MS);
      else setTyped(null);
    });

    return () => {
      clearTimeout(timer);
      unsubscribe();
    };
  }, []);

  return useMemo(
    () => slidesOfDocument(typed ? editCard(document, typed.uid, typed.text).document : document),
    [document, typed],
  );
}
