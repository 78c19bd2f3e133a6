import { findOverlap, type OverlapSources } from '@shared/sundayPosts/wordOverlap';
import { holdsScriptureReference } from './citedReferences';
import { isFiller, isSetOff, isTwoWordFiller, mayCutWords, WEAK_OPENERS } from './mayCutWords';
import { endsSentence, type QuoteToken, quoteTokensOf } from './quoteTokens';
import { quoteShapeProblem } from './spokenSentences';

const MAX_CUT_WORDS = 6;
const MAX_CUT_SHARE = 0.2;
const ALLOWED_TRAIL = /^[,;:.!?]?$/;

/** May follow a full stop that became a comma. */
const JOINING_WORDS = new Set(
  'because cause and but so which who whose where when while although though since until unless if or yet'.split(
    ' ',
  ),
);

/**
 * Takes the writer's tidied form of a spoken sentence only when nothing but fillers, repeats and the like were cut.
 * A quote stays the speaker's own words: otherwise they are used as they were spoken.
 */
export function applyQuoteEdit(
  spoken: string,
  quoteText: string | null | undefined,
  overlap: OverlapSources,
): { words: string; edit: 'none' | 'applied' | 'rejected' } {
  const wanted = quoteText?.trim();
  if (!wanted || wanted === spoken) return { words: spoken, edit: 'none' };

  const words = alignQuote(spoken, wanted);
  if (
    !words ||
    quoteShapeProblem(words) ||
    opensWeakly(words) ||
    holdsScriptureReference(words) ||
    findOverlap(words, overlap)
  ) {
    return { words: spoken, edit: 'rejected' };
  }
  return words === spoken ? { words, edit: 'none' } : { words, edit: 'applied' };
}

/** "Because he lives, I can face tomorrow" stands by itself; "Because he lives" does not. */
function opensWeakly(words: string): boolean {
  const [first] = quoteTokensOf(words);
  return WEAK_OPENERS.has(first?.key ?? '') && !/,(?:\s+\S+){3}/.test(words);
}

/** The quote in the speaker's words, or null when it says anything that was not said. */
function alignQuote(spokenText: string, quoteText: string): string | null {
  const spoken = withMarksFolded(quoteTokensOf(spokenText));
  const quote = quoteTokensOf(quoteText);
  if (quote.length === 0 || quote.some(({ key }) => key === '')) return null;

  const matches = matchTokens(spoken, quote);
  if (!matches || cutsTooMuch(spoken, matches)) return null;

  const words = quote.map((_token, index) => editedWord(spoken, quote, matches, index));
  if (words.includes(null)) return null;

  const text = words.join(' ');
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** A dash that stands alone belongs to the word before it. */
function withMarksFolded(tokens: readonly QuoteToken[]): QuoteToken[] {
  const folded: QuoteToken[] = [];
  for (const token of tokens) {
    const last = folded.at(-1);
    if (token.key !== '') folded.push({ ...token });
    else if (last) last.trail += token.core + token.trail;
  }
  return folded;
}

/**
 * Finds each token of the quote in the speech, in order, so that whatever lies between may be cut. A word that was said
 * several times is tried from the first on, with a step back whenever the rest does not fit.
 */
function matchTokens(spoken: readonly QuoteToken[], quote: readonly QuoteToken[]): number[] | null {
  const keys = quote.map(({ key }) => key);
  const deadEnds = new Set<string>();
  const mayCut = (start: number, end: number, placed: number) =>
    start === end ||
    mayCutWords(spoken, start, end, { before: keys.slice(0, placed), after: keys.slice(placed) });

  const matchFrom = (placed: number, position: number): number[] | null => {
    if (placed === quote.length) return mayCut(position, spoken.length, placed) ? [] : null;
    if (deadEnds.has(`${placed} ${position}`)) return null;

    for (let at = position; at < spoken.length; at++) {
      if (spoken[at]?.key !== keys[placed] || !mayCut(position, at, placed)) continue;
      const rest = matchFrom(placed + 1, at + 1);
      if (rest) return [at, ...rest];
    }
    deadEnds.add(`${placed} ${position}`);
    return null;
  };
  return matchFrom(0, 0);
}

function cutsTooMuch(spoken: readonly QuoteToken[], matches: readonly number[]): boolean {
  const kept = new Set(matches);
  let count = 0;
  for (let index = 0; index < spoken.length; index++) {
    if (kept.has(index) || isFiller(spoken[index])) continue;
    if (!kept.has(index + 1) && isTwoWordFiller(spoken, index) && isSetOff(spoken, index)) index += 1;
    else count += 1;
  }
  return count > MAX_CUT_WORDS || count > spoken.length * MAX_CUT_SHARE;
}

const questionOrCry = (trail: string) => /[!?]/.exec(trail)?.[0];
const withFirst = (text: string, change: (letter: string) => string) =>
  text.replace(/\p{L}/u, (letter) => change(letter));
const raised = (core: string) => withFirst(core, (letter) => letter.toUpperCase());
const lowered = (core: string) => withFirst(core, (letter) => letter.toLowerCase());

/** One word with its marks, or null when the quote has changed more than capitals and punctuation. */
function editedWord(
  spoken: readonly QuoteToken[],
  quote: readonly QuoteToken[],
  matches: readonly number[],
  index: number,
): string | null {
  const word = quote[index];
  const said = spoken[matches[index] ?? -1];
  if (!word || !said || !ALLOWED_TRAIL.test(word.trail)) return null;
  if (questionOrCry(word.trail) !== questionOrCry(said.trail)) return null;

  const joins = (at: number) => joinsSentences(spoken, quote, matches, at);
  if (joins(index) && !mayJoin(spoken, quote, matches, index)) return null;

  const followsJoin = index > 0 && joins(index - 1);
  const startsSentence = index === 0 || endsSentence(quote[index - 1]?.trail ?? '');
  if (word.core.toLowerCase() !== said.core.toLowerCase()) return followsJoin ? null : said.core + word.trail;

  const fits = followsJoin
    ? word.core === lowered(said.core)
    : word.core === said.core || (startsSentence && word.core === raised(said.core));
  return fits ? word.core + word.trail : null;
}

/** Whether the speaker's sentence ends here and the quote's goes on. */
function joinsSentences(
  spoken: readonly QuoteToken[],
  quote: readonly QuoteToken[],
  matches: readonly number[],
  index: number,
): boolean {
  return (
    index + 1 < quote.length &&
    endsSentence(spoken[matches[index] ?? -1]?.trail ?? '') &&
    !endsSentence(quote[index]?.trail ?? '')
  );
}

function mayJoin(
  spoken: readonly QuoteToken[],
  quote: readonly QuoteToken[],
  matches: readonly number[],
  index: number,
): boolean {
  const next = spoken[matches[index + 1] ?? -1];
  return (
    quote[index]?.trail === ',' &&
    spoken[matches[index] ?? -1]?.trail === '.' &&
    matches.length === spoken.length &&
    JOINING_WORDS.has(next?.key ?? '')
  );
}
