import { withLineFeeds } from '@shared/utils/withLineFeeds';

/** What a text box holds after a key or a paste. Line breaks that it would not show become real ones, under the same caret. */
export function typedLines(box: HTMLTextAreaElement): string {
  const { value, selectionStart, selectionEnd } = box;
  const lines = withLineFeeds(value);
  if (lines !== value) {
    box.value = lines;
    box.setSelectionRange(selectionStart, selectionEnd);
  }
  return lines;
}
