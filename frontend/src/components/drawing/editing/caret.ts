import { clamp } from '@shared/utils/clamp';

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

/** Types a text at the caret. This is the only way of doing so that the field's own undo takes back. */
export function insertAtCaret(field: HTMLElement, text: string): void {
  if (text !== '') field.ownerDocument.execCommand('insertText', false, text);
}
