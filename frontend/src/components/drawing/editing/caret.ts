import type { EmphasisRun } from '@shared/presets/emphasis';
import { asTyped } from '@shared/utils/asTyped';
import { clamp } from '@shared/utils/clamp';
import { emphasisAt, writeEmphasisRuns } from './emphasisDom';

export function focusAtEnd(field: HTMLElement): void {
  field.focus({ preventScroll: true });
  field.ownerDocument.getSelection()?.collapse(field, field.childNodes.length);
}

/** Puts the caret at the place in the field that is nearest to a point of the window. */
export function placeCaretNear(field: HTMLElement, x: number, y: number): void {
  const { left, right, top, bottom } = field.getBoundingClientRect();
  const position = field.ownerDocument.caretPositionFromPoint(
    clamp(x, left + 1, right - 1),
    clamp(y, top + 1, bottom - 1),
  );

  field.focus({ preventScroll: true });
  if (position && field.contains(position.offsetNode))
    field.ownerDocument.getSelection()?.collapse(position.offsetNode, position.offset);
}

/** Types a text at the caret. The browser's own commands are the only way that the field's undo takes back. */
export function insertAtCaret(field: HTMLElement, text: string): void {
  const { ownerDocument } = field;
  const lines = asTyped(text);
  if (!lines.includes('\n')) {
    if (lines !== '') ownerDocument.execCommand('insertText', false, lines);
    return;
  }
  // As typing, the page would be laid out anew for every line, which takes seconds for a few hundred.
  const selection = ownerDocument.getSelection();
  const place = selection?.rangeCount ? selection.getRangeAt(0).startContainer : field;
  insertRuns(field, [{ text: lines, ...emphasisAt(field, place) }]);
}

/** Replaces all that the field holds, as one step of its undo. */
export function retype(field: HTMLElement, runs: readonly EmphasisRun[]): void {
  field.ownerDocument.getSelection()?.selectAllChildren(field);
  insertRuns(field, runs);
}

function insertRuns({ ownerDocument }: HTMLElement, runs: readonly EmphasisRun[]): void {
  const piece = ownerDocument.createElement('div');
  writeEmphasisRuns(piece, runs);
  ownerDocument.execCommand('insertHTML', false, piece.innerHTML);
}
