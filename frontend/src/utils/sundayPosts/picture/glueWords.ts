// Decides which neighbours stay on one line: a short word and what it leads to, a Bible reference, a name.

export interface PostGlue {
  /** The width of a letter, and of the widest group, in pixels. */
  groupLetterPx: number;
  maxGroupPx: number;
  /** A bold title stays on one line. */
  keepTitle: boolean;
}

/**
 * Offsets into the text, with the end just past the last character.
 */
export interface Span {
  start: number;
  end: number;
}

interface Token extends Span {
  text: string;
  /** Without the punctuation that follows it. */
  core: string;
  /**
   * Counts the line breaks before the token. Tokens on different lines are never joined.
   */
  line: number;
}

/** The first and the last token of a group. */
type Group = readonly [from: number, to: number];

/**
 * One character long, like the space it replaces, so offsets into the text stay valid.
 */
const NO_BREAK_SPACE = '\u00A0';
const FUNCTION_WORDS = new Set(
  `a an the of to in on at by for with from into onto upon and but or nor so yet as my our your his her its their i`.split(
    ' ',
  ),
);
const TRAILING_MARKS = /[.,;:!?)”’"'—–-]+$/;
/**
 * Needs a capital followed by small letters only, so "I" and words all in capitals do not count.
 */
const CAPITALISED = /^\p{Lu}\p{Ll}+$/u;
/**
 * Takes "3", "3:16" and "3:16-18".
 */
const CHAPTER_OR_VERSE = /^\d+(:\d+([-–]\d+)?)?$/;
const NUMBER = /^\d[\d,]*$/;
const ENDS_SENTENCE = /[.!?]["'”’)]*$/;

/**
 * A line break is matched as a token of its own, but it only raises the line count and is not
 * returned.
 */
function tokensOf(text: string): Token[] {
  let line = 0;
  return Array.from(text.matchAll(/\n|\S+/g)).flatMap(({ 0: found, index }) => {
    if (found === '\n') {
      line += 1;
      return [];
    }
    const core = found.replace(TRAILING_MARKS, '');
    return { text: found, core, line, start: index, end: index + found.length };
  });
}

/**
 * Each rule proposes groups of token indexes on its own, so groups may overlap until merged()
 * unites them. The rules may ask about indexes before the first token or past the last one, as
 * areOnOneLine answers false for these.
 */
class Grouping {
  constructor(private readonly tokens: readonly Token[]) {}

  all(): Group[] {
    return [
      ...this.functionWords(),
      ...this.tokens.flatMap((_, index) => [...this.reference(index), ...this.number(index)]),
      ...this.names(),
      ...this.lastWords(),
    ];
  }

  private areOnOneLine(one: number, other: number): boolean {
    const line = this.tokens[one]?.line;
    // The check for undefined matters: two missing tokens would otherwise count as being on the
    // same line.
    return line !== undefined && line === this.tokens[other]?.line;
  }

  private isCapitalised(index: number, sameLineAs: number): boolean {
    return this.areOnOneLine(index, sameLineAs) && CAPITALISED.test(this.tokens[index]?.core ?? '');
  }

  private functionWords(): Group[] {
    const groups: Group[] = [];
    // Looks up the text with its punctuation, so "on," does not lead on to the next word.
    const leadsOn = (index: number) =>
      FUNCTION_WORDS.has(this.tokens[index]?.text.toLowerCase() ?? '') && this.areOnOneLine(index, index + 1);

    for (let from = 0; from < this.tokens.length; from++) {
      let to = from;
      // A run goes on through the first word that is not a function word: "in the beginning"
      // becomes one group of three.
      while (leadsOn(to)) to += 1;
      if (to > from) groups.push([from, to]);
      from = to;
    }
    return groups;
  }

  /** "1 John 3:16" and "Song of Songs 2:1" */
  private reference(index: number): Group[] {
    const book = index - 1;
    if (!CHAPTER_OR_VERSE.test(this.tokens[index]?.core ?? '') || !this.isCapitalised(book, index)) return [];

    // The word before the book decides how far back the group reaches: "of" after another
    // capitalised word takes in both, and a 1, 2 or 3 takes in itself.
    const before = this.areOnOneLine(book - 1, book) ? this.tokens[book - 1]?.text : undefined;
    if (before === 'of' && this.isCapitalised(book - 2, book)) return [[book - 2, index]];
    return [[/^[123]$/.test(before ?? '') ? book - 1 : book, index]];
  }

  private number(index: number): Group[] {
    const isCounted =
      NUMBER.test(this.tokens[index]?.text ?? '') &&
      this.areOnOneLine(index, index + 1) &&
      /^\p{L}/u.test(this.tokens[index + 1]?.text ?? '');
    // After a capitalised word a number is read as a chapter, so in "John 3 says" the 3 is not
    // tied to "says".
    return isCounted && !this.isCapitalised(index - 1, index) ? [[index, index + 1]] : [];
  }

  private names(): Group[] {
    const groups: Group[] = [];
    for (let from = 0; from < this.tokens.length; from++) {
      if (!this.isCapitalised(from, from)) continue;

      let to = from;
      while (!TRAILING_MARKS.test(this.tokens[to]?.text ?? '') && this.isCapitalised(to + 1, from)) to += 1;
      // Only runs of two or three words count as a name. A longer run stays free to break, and
      // punctuation ends a run.
      if (to - from === 1 || to - from === 2) groups.push([from, to]);
      from = to;
    }
    return groups;
  }

  /**
   * Keeps the last word of a line from standing alone, if the line has three words or more and the
   * last one does not start a new sentence.
   */
  private lastWords(): Group[] {
    return this.tokens.flatMap((_, index): Group[] => {
      const isLast = !this.areOnOneLine(index, index + 1);
      const isLongEnough = this.areOnOneLine(index - 2, index);
      const endsBefore = ENDS_SENTENCE.test(this.tokens[index - 1]?.text ?? '');
      return isLast && isLongEnough && !endsBefore ? [[index - 1, index]] : [];
    });
  }
}

function merged(groups: readonly Group[]): Group[] {
  const result: Group[] = [];
  // Sorting by start lets one pass do. Groups that share a token unite, as [0, 1] and [1, 3] give
  // [0, 3], while [0, 1] and [2, 3] stay apart.
  for (const [from, to] of groups.toSorted((a, b) => a[0] - b[0] || a[1] - b[1])) {
    const last = result.at(-1);
    if (last && from <= last[1]) result[result.length - 1] = [last[0], Math.max(last[1], to)];
    else result.push([from, to]);
  }
  return result;
}

/** Puts no-break spaces between words that belong together. The text keeps its length. */
export function glueWords(text: string, glue: PostGlue, title: Span | null): string {
  const tokens = tokensOf(text);
  const isInTitle = (index: number) => {
    const token = tokens[index];
    return title !== null && token !== undefined && token.start >= title.start && token.end <= title.end;
  };
  // Counts whole characters rather than UTF-16 units, so that an emoji outside the basic range is
  // not counted twice.
  const fits = (from: number, to: number) =>
    [...text.slice(tokens[from]?.start, tokens[to]?.end)].length * glue.groupLetterPx <= glue.maxGroupPx;

  /** Each joins a token to the next. */
  const links = new Set<number>();
  for (const [first, to] of merged(new Grouping(tokens).all())) {
    let from = first;
    // A group that is too wide loses words from the front, so its end, where the main word often
    // stands, stays together.
    while (from < to && !fits(from, to)) from += 1;
    for (let link = from; link < to; link++) links.add(link);
  }

  // Runs after the groups, because the title overrules whatever they linked inside it.
  for (const index of tokens.keys()) {
    if (!isInTitle(index) || !isInTitle(index + 1)) continue;
    if (glue.keepTitle) links.add(index);
    else links.delete(index);
  }
  const titleStart = tokens.findIndex((_, index) => isInTitle(index));
  const titleEnd = tokens.findLastIndex((_, index) => isInTitle(index));
  // What is joined to a title must not make it too wide for its line.
  if (titleStart >= 0 && glue.keepTitle) {
    // Follows the links outwards to find all that would share a line with the title. If that is
    // too wide, only the two links at its edges are cut.
    let [from, to] = [titleStart, titleEnd];
    while (links.has(from - 1)) from -= 1;
    while (links.has(to)) to += 1;
    if (!fits(from, to)) {
      links.delete(titleStart - 1);
      links.delete(titleEnd);
    }
  }

  // Each gap is replaced by one of equal length, so the offsets of later tokens still hold. Only
  // plain spaces change.
  return tokens.reduce((glued, token, index) => {
    const next = tokens[index + 1];
    if (!next || !links.has(index)) return glued;
    const gap = text.slice(token.end, next.start).replaceAll(' ', NO_BREAK_SPACE);
    return glued.slice(0, token.end) + gap + glued.slice(next.start);
  }, text);
}
