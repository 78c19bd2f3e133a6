export const hasText = (line: string) => line.trim() !== '';

export function trimEdgeBlanks(lines: readonly string[]): string[] {
  const first = lines.findIndex(hasText);
  return first < 0 ? [] : lines.slice(first, lines.findLastIndex(hasText) + 1);
}

export function trimEdgeBlankLines(text: string): string {
  return trimEdgeBlanks(text.split('\n')).join('\n');
}
