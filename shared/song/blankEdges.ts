/** Anything but blanks, tabs and the characters without a width that come along with pasted text. */
const SEEN = /[^\s\u00AD\u200B-\u200F\u2060]/;

export const hasText = (line: string) => SEEN.test(line);

export function trimEdgeBlanks(lines: readonly string[]): string[] {
  const first = lines.findIndex(hasText);
  return first < 0 ? [] : lines.slice(first, lines.findLastIndex(hasText) + 1);
}

export function trimEdgeBlankLines(text: string): string {
  return trimEdgeBlanks(text.split('\n')).join('\n');
}
