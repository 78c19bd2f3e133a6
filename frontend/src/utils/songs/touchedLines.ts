/** The lines of a text that a selection reaches into, or the one that holds the caret. */
export function touchedLines(text: string, start: number, end: number): string[] {
  const firstRow = text.slice(0, start).split('\n').length - 1;
  const lastRow = text.slice(0, Math.max(start, end - 1)).split('\n').length - 1;
  return text.split('\n').slice(firstRow, lastRow + 1);
}
