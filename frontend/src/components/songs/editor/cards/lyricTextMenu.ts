/*
 * Builds the menu entries for a text box from its selection: the clipboard actions, and hiding or
 * showing the touched lines. Cut and Paste change the textarea first and then the store, while
 * Hide and Show change the document directly. A refused clipboard is logged and leaves the text as
 * it was.
 */
import { hideKey } from '@shared/song/lines/lineKeys';
import { asTyped } from '@shared/utils/asTyped';
import { ClipboardPaste, Copy, Eye, EyeOff, Scissors } from 'lucide-react';
import type { MenuEntry } from '@/components/ui';
import { typeInCard, useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { createRendererLogger } from '@/utils/logger';
import { touchedLines } from '@/utils/songs/touchedLines';
import { HIDDEN_LINE_HINT, hideLines, showLines } from './hiddenLines';

const log = createRendererLogger('LyricEditor');

const linesPhrase = (lines: readonly string[]) =>
  lines.length === 1 ? 'this line' : `${lines.length} lines`;

/** The right-click menu of a card's text box, for the selection that it has now. */
export function lyricTextMenuOf(box: HTMLTextAreaElement, uid: string): MenuEntry[] {
  // Cut, Copy and Paste use these offsets later, so they hold only while the box keeps this text.
  const { value, selectionStart: start, selectionEnd: end } = box;
  const { hiddenLineKeys } = useLyricEditorStore.getState().document;
  const touched = touchedLines(value, start, end).filter(hideKey);
  // A mixed selection gets both entries: two shown lines and one hidden give "Hide 2 lines" and
  // "Show this line". `groupBy` leaves out an empty group, hence the defaults.
  const { hidden = [], shown = [] } = Object.groupBy(touched, (line) =>
    hiddenLineKeys.has(hideKey(line)) ? 'hidden' : 'shown',
  );

  function replaceSelection(text: string) {
    box.focus();
    // Mode 'end' puts the caret behind the new text. A change by script fires no input event, so
    // the store must be told separately.
    box.setRangeText(text, start, end, 'end');
    typeInCard(uid, box.value);
  }

  async function copy(): Promise<boolean> {
    try {
      await navigator.clipboard.writeText(value.slice(start, end));
      return true;
    } catch {
      log.once('lyric-clipboard-write', 'warn', 'Clipboard write unavailable');
      return false;
    }
  }

  async function cut() {
    // The text goes only after the clipboard has it; otherwise a refused write would lose it.
    if (await copy()) replaceSelection('');
  }

  async function paste() {
    try {
      replaceSelection(asTyped(await navigator.clipboard.readText()));
    } catch {
      log.once('lyric-clipboard-read', 'warn', 'Clipboard read unavailable');
    }
  }

  return [
    { label: 'Cut', icon: Scissors, disabled: start === end, onSelect: cut },
    { label: 'Copy', icon: Copy, disabled: start === end, onSelect: copy },
    { label: 'Paste', icon: ClipboardPaste, onSelect: paste },
    { type: 'separator' },
    shown.length > 0 && {
      label: `Hide ${linesPhrase(shown)}`,
      icon: EyeOff,
      title: HIDDEN_LINE_HINT,
      onSelect: () => hideLines(shown),
    },
    hidden.length > 0 && {
      label: `Show ${linesPhrase(hidden)}`,
      icon: Eye,
      onSelect: () => showLines(hidden),
    },
  ];
}
