/** The words of a line as they are compared: lower case, without punctuation, in any script. */
export function tokensOf(line: string): string[] {
  const text = line.normalize('NFKC').toLowerCase().replace(/['’]/g, '');
  return text.match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
}

/** Equal for two lines with the same words; empty for a line without any. */
export function lineKey(line: string): string {
  return tokensOf(line).join(' ');
}

/**
 * Equal for lines that hide together; empty for a blank line. Brackets count, so that hiding the aside
 * "(Praise Him)" leaves the sung "Praise Him" on screen.
 */
export function hideKey(line: string): string {
  const text = line.normalize('NFKC').toLowerCase().replaceAll('’', "'").replace(/\s+/g, ' ').trim();
  return text.replace(/[\s.,;:!?]+$/, '') || text;
}

/** The shortest start of a list that makes the whole list when repeated; the list itself when none does. */
export function firstRepetition<Item>(items: readonly Item[]): readonly Item[] {
  for (let length = 1; length * 2 <= items.length; length++) {
    if (items.length % length === 0 && items.every((item, index) => item === items[index % length])) {
      return items.slice(0, length);
    }
  }
  return items;
}
