/*
 * Judges whether a stretch of spoken words can be left out of a quote without changing what the
 * speaker said. `mayCutWords` sets fillers aside, allows repeats and leading words, then refuses
 * whatever carries meaning, and only after that considers false starts and closing tags. Stretches
 * run from `start` up to but not including `end`. The neighbours hold the quote's keys on either
 * side of the cut, so a check can compare the speech with what stays in the quote.
 */
import { endsSentence, hasPauseAfter, isBoundary, type QuoteToken } from './quoteTokens';
import { SPOKEN_FILLERS } from './spokenSentences';

const wordSet = (words: string): ReadonlySet<string> => new Set(words.split(/\s+/));

const FILLERS = new Set([...SPOKEN_FILLERS, 'er', 'erm', 'ah', 'hmm', 'mm']);
const TWO_WORD_FILLERS = new Set(['you know', 'i mean']);
/**
 * These may go from the start with or without a pause, while the words in the next set need a
 * comma: "So, hope holds" may lose its first word, "So hope holds" may not.
 */
const LEADING_WORDS = new Set(['and', 'but']);
const LEADING_WORDS_WITH_COMMA = new Set(['so', 'now', 'well', 'okay']);
/**
 * Entries are compared with token keys exactly, so they have to be spelled as keys are: lower case
 * and without apostrophes, as in "yall".
 */
const CLOSING_TAGS = wordSet('right amen okay ok church friends folks everybody yall');

/** What they say hangs on the words before them, so none may begin a quote. */
export const WEAK_OPENERS = wordSet(
  'because cause which who whose whom whether than then or nor yet so and but',
);

/**
 * Matched as whole phrases, because words like "think" or "kind" are harmless on their own but
 * soften a claim in these combinations.
 */
const HEDGES = [
  'i think',
  'i believe',
  'i guess',
  'kind of',
  'sort of',
  'some say',
  'people say',
  'you might think',
  'you may think',
  'maybe you',
];

/** Without one of these, a sentence says something else. */
const MEANING_WORDS =
  wordSet(`not no never nor none nothing nobody nowhere neither cannot without hardly barely scarcely
  dont cant wont isnt arent wasnt werent doesnt didnt shouldnt wouldnt couldnt havent hasnt hadnt aint mustnt neednt
  if unless until except although though even whether otherwise instead rather however than only just always all every
  everyone everything any anyone some sometimes often usually mostly most many few almost nearly merely both either once
  more less least maybe perhaps probably might may could can would should must still yet already again ever forever now
  people they someone god jesus lord christ spirit father zero one two three four five six seven eight nine ten eleven
  twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen twenty thirty forty fifty sixty seventy eighty
  ninety hundred thousand million billion first second third half twice`);

const MAX_REPEATED_WORDS = 4;
const MAX_FALSE_START_WORDS = 4;

interface Neighbours {
  /** The keys of the quote placed so far. */
  before: readonly string[];
  /** Those still to be placed. */
  after: readonly string[];
}

export const isFiller = (token: QuoteToken | undefined) => token !== undefined && FILLERS.has(token.key);

export function isTwoWordFiller(tokens: readonly QuoteToken[], index: number): boolean {
  // At the last token the second key is undefined, so the joined text matches no filler.
  return TWO_WORD_FILLERS.has(`${tokens[index]?.key} ${tokens[index + 1]?.key}`);
}

/** "You know" between two pauses says nothing; without them it is part of the sentence. */
export function isSetOff(tokens: readonly QuoteToken[], index: number): boolean {
  // The pair needs a break on both sides; the start and the end of the speech count as breaks.
  const opens = index === 0 || endsSentence(tokens[index - 1]?.trail ?? '') || isBoundary(tokens, index);
  return opens && (index + 2 >= tokens.length || isBoundary(tokens, index + 2));
}

const keysOf = (tokens: readonly QuoteToken[]) => tokens.map(({ key }) => key);
/**
 * Two empty runs are not the same, so a missing copy can never pass for a repeat.
 */
const isSameRun = (a: readonly string[], b: readonly string[]) =>
  a.length > 0 && a.length === b.length && a.every((key, index) => key === b[index]);

/** Whether the tokens from `start` up to `end` carry no meaning, so that a quote may do without them. */
export function mayCutWords(
  tokens: readonly QuoteToken[],
  start: number,
  end: number,
  neighbours: Neighbours,
): boolean {
  const words = realWordsIn(tokens, start, end);
  if (!words) return false;
  // Has to come before the meaning check: in "not not a feeling" one "not" may go because the
  // other stays.
  if (words.length === 0 || isRepeat(tokens, start, end, neighbours)) return true;
  // Also ahead of the meaning check, since "now" is a word of meaning and yet may go as an opening
  // "Now,".
  if (isLeadingWord(tokens, start, end, words)) return true;
  if (carriesMeaning(words)) return false;
  return isFalseStart(tokens, start, end, words, neighbours) || isClosingTag(tokens, start, end, words);
}

/** The stretch without its fillers; null when a filler in it runs into its neighbours. */
function realWordsIn(tokens: readonly QuoteToken[], start: number, end: number): QuoteToken[] | null {
  const words: QuoteToken[] = [];
  for (let index = start; index < end; index++) {
    const token = tokens[index];
    if (!token || isFiller(token)) continue;

    // A two-word filler counts only when both its words lie in the stretch. If it is not set off
    // by pauses, the whole cut is refused, as in "All that you know about hope".
    if (index + 1 < end && isTwoWordFiller(tokens, index)) {
      if (!isSetOff(tokens, index)) return null;
      index += 1;
    } else words.push(token);
  }
  return words;
}

function isRepeat(
  tokens: readonly QuoteToken[],
  start: number,
  end: number,
  { before, after }: Neighbours,
): boolean {
  const length = end - start;
  const stretch = tokens.slice(start, end);
  // A stretch that ends a sentence is not a slip of the tongue, so repeating it is taken as meant.
  if (length > MAX_REPEATED_WORDS || stretch.some(isFiller) || endsSentence(stretch.at(-1)?.trail ?? '')) {
    return false;
  }

  const run = keysOf(stretch);
  // A negative start would make `slice` count from the end of the speech, so it gives an empty run
  // instead.
  const keysAt = (from: number) => (from < 0 ? [] : keysOf(tokens.slice(from, from + length)));
  // The copy must stand right beside the stretch in the speech and be kept in the quote. For "Hope
  // holds holds when" with the second "holds" cut, the copy is at 1 and the seam at 2.
  const copies = [
    { isCopied: isSameRun(run, before.slice(-length)), copyAt: start - length, seam: start },
    { isCopied: isSameRun(run, after.slice(0, length)), copyAt: end, seam: end },
  ];
  return copies.some(({ isCopied, copyAt, seam }) => {
    const pairStart = Math.min(start, copyAt);
    // Looks one run beyond the pair on both sides. With "holds holds holds", cutting the third
    // finds the first there, so the repetition counts as emphasis and stays.
    const isThird =
      isSameRun(run, keysAt(pairStart - length)) || isSameRun(run, keysAt(pairStart + 2 * length));
    return isCopied && isSameRun(run, keysAt(copyAt)) && !isThird && !isBoundary(tokens, seam);
  });
}

function isLeadingWord(
  tokens: readonly QuoteToken[],
  start: number,
  end: number,
  words: readonly QuoteToken[],
): boolean {
  // The first word that would remain is checked too: "And because he holds us" keeps its "And", or
  // the quote would open on "because".
  const next = tokens[end];
  return (
    start === 0 &&
    next !== undefined &&
    words.length <= 2 &&
    words.every(
      ({ key, trail }) =>
        LEADING_WORDS.has(key) || (LEADING_WORDS_WITH_COMMA.has(key) && trail.includes(',')),
    ) &&
    !WEAK_OPENERS.has(next.key)
  );
}

function carriesMeaning(words: readonly QuoteToken[]): boolean {
  // Spaces at both ends let a hedge match at the edge of the stretch, but only as whole words.
  const spoken = ` ${keysOf(words).join(' ')} `;
  return (
    spoken
      .trim()
      .split(' ')
      .some((word) => MEANING_WORDS.has(word) || /\p{N}/u.test(word)) ||
    HEDGES.some((hedge) => spoken.includes(` ${hedge} `))
  );
}

/** "We need, we must go": the speaker began, stopped and began again with the same word. */
function isFalseStart(
  tokens: readonly QuoteToken[],
  start: number,
  end: number,
  words: readonly QuoteToken[],
  { after }: Neighbours,
): boolean {
  // In "We want to, we need to", the cut "we want to" ends at a pause and the quote goes on with
  // "we". The last condition shuts out an exact repeat across a pause, which `isRepeat` refuses as
  // well.
  const stretch = keysOf(tokens.slice(start, end));
  return (
    words.length <= MAX_FALSE_START_WORDS &&
    hasPauseAfter(tokens, end) &&
    after[0] === words[0]?.key &&
    !isSameRun(stretch, after.slice(0, stretch.length))
  );
}

function isClosingTag(
  tokens: readonly QuoteToken[],
  start: number,
  end: number,
  words: readonly QuoteToken[],
): boolean {
  // Only a single real word at the very end, after a comma, is a tag: "lets go, amen." may lose
  // "amen", but "say amen" may not.
  const [word, another] = words;
  return (
    start > 0 &&
    end === tokens.length &&
    word !== undefined &&
    !another &&
    CLOSING_TAGS.has(word.key) &&
    (tokens[start - 1]?.trail.includes(',') ?? false)
  );
}
