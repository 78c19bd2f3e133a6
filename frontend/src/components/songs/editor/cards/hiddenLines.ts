/*
 * Hides and shows lyric lines by changing the editor's document, and holds the hint and band style
 * that go with a hidden line.
 */
import { changeDocument } from '@/stores/songs/lyricEditorStore';
import { setLinesHidden } from '@/utils/songs/cardOperations';

export const HIDDEN_LINE_HINT = "It stays in your lyrics. It just won't show on screen.";

export const HIDDEN_LINE_BAND = 'bg-warning/12 shadow-[inset_2px_0_var(--color-warning)]';

export const hideLines = (lines: string[]) => changeDocument((lyrics) => setLinesHidden(lyrics, lines, true));

export const showLines = (lines: string[]) =>
  changeDocument((lyrics) => setLinesHidden(lyrics, lines, false));
