import { asTyped } from '@shared/utils/asTyped';

/** What a text box holds after a key or a paste. What it would not show is mended under the same caret. */
export function typedLines(box: HTMLTextAreaElement): string {
  const { value, selectionStart, selectionEnd } = box;
  const lines = asTyped(value);
  if (lines !== value) {
    const placeOf = (offset: number) => asTyped(value.slice(0, offset)).length;
    box.value = lines;
    box.setSelectionRange(placeOf(selectionStart), placeOf(selectionEnd));
  }
  return lines;
}
