/** Below this share of common letters, a text counts as a new one and not as an edit. */
const LEAST_LIKENESS = 0.4;

/** The share of a text's letters that another must have to hold it, a typo aside. */
const LEAST_HELD = 0.6;

/** Every three neighbouring letters, so that a typo costs little even in a single word. */
function lettersOf(text: string): Set<string> {
  const letters = [...`  ${text.toLowerCase()}`];
  return new Set(letters.slice(2).map((letter, index) => `${letters[index]}${letters[index + 1]}${letter}`));
}

/** Whether the text was cut off the other one, perhaps with a correction. */
export function isPartOf(text: string, whole: string): boolean {
  if (whole.includes(text)) return true;
  const letters = lettersOf(text);
  return letters.intersection(lettersOf(whole)).size >= LEAST_HELD * letters.size;
}

const countIn = (texts: readonly string[], text: string) => texts.filter((other) => other === text).length;

/**
 * Finds out of which old text each new one was made, by position; undefined for one that was added. Texts keep their
 * order where they can, so the second of three equal choruses stays the second.
 */
export function matchEditedTexts(
  before: readonly string[],
  after: readonly string[],
): (number | undefined)[] {
  // Only a text that the other list lacks can be an edit: of two like verses that changed places, neither is.
  const lettersOfEdits = (texts: readonly string[], others: readonly string[]) =>
    texts.map((text) => (countIn(texts, text) > countIn(others, text) ? lettersOf(text) : undefined));
  const [oldLetters, newLetters] = [lettersOfEdits(before, after), lettersOfEdits(after, before)];

  function likeness(from: number, to: number): number {
    const [text = '', edited = ''] = [before[from], after[to]];
    if (text === edited) return 1;
    const [a, b] = [oldLetters[from], newLetters[to]];
    if (!a?.size || !b?.size) return 0;

    // Of a slide that was cut, the first part stands for it.
    if (text.startsWith(edited) || edited.startsWith(text)) return 1;
    const share = (2 * a.intersection(b).size) / (a.size + b.size);
    return share < LEAST_LIKENESS ? 0 : share;
  }

  // The most that the texts from these two positions on can have in common.
  const width = after.length + 1;
  const best = new Float64Array((before.length + 1) * width);
  const bestFrom = (from: number, to: number) => best[from * width + to] ?? 0;
  const paired = (from: number, to: number) => likeness(from, to) + bestFrom(from + 1, to + 1);

  for (let from = before.length - 1; from >= 0; from--) {
    for (let to = after.length - 1; to >= 0; to--) {
      best[from * width + to] = Math.max(bestFrom(from + 1, to), bestFrom(from, to + 1), paired(from, to));
    }
  }

  const matches: (number | undefined)[] = after.map(() => undefined);
  for (let from = 0, to = 0; from < before.length && to < after.length; ) {
    if (likeness(from, to) > 0 && bestFrom(from, to) === paired(from, to)) matches[to++] = from++;
    else if (bestFrom(from, to) === bestFrom(from + 1, to)) from++;
    else to++;
  }

  // What is left over has moved.
  for (const [to, text] of after.entries()) {
    const from = before.findIndex((old, position) => old === text && !matches.includes(position));
    if (from >= 0) matches[to] ??= from;
  }
  return matches;
}
