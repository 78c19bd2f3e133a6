import { SOCIAL_QUOTE_LIMITS } from '@cloud/postWriter';
import type { SpokenRun } from '@shared/bridge/sundayPosts';
import { overlapWords } from '@shared/sundayPosts/wordOverlap';
import { UNSPACED } from '@shared/utils/unspacedWords';

export interface SpokenSentence {
  text: string;
  /** Some of it was not heard well. */
  lowConfidence: boolean;
  atMs: number;
}

const MIN_CONFIDENCE = 0.85;

/** Chinese and Japanese go on without a space. Thai has no mark, and ends a thought with one. */
const SENTENCE_END =
  /[.!?…]+["”’')\]]*(?=\s|$)|[。｡！？។။]+["”’」』）)]*|(?<=\p{sc=Thai})\s+(?=\p{sc=Thai})/gu;
/** Where two stretches of the speech meet. */
const SPACE_IN_UNSPACED =
  /(?<=[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}])\s+(?=[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}])/gu;
/** Words whose full stop belongs to them. */
const ABBREVIATION = /(?:^|\s)(?:\p{Lu}|mrs?|ms|dr|st|rev|prof|sr|jr|vs|etc|e\.g|i\.e)\.$/iu;

/** What is said while thinking. */
export const SPOKEN_FILLERS: ReadonlySet<string> = new Set(['um', 'umm', 'uh', 'uhh', 'uhm']);

/** Said twice in a row, these mean it. */
// biome-ignore format: a list of words
const MEANT_TWICE = new Set([
  'very', 'really', 'so', 'much', 'many', 'more', 'far', 'never', 'no', 'yes', 'amen', 'holy', 'truly', 'verily',
  'again', 'over', 'had', 'that', 'lord', 'hallelujah', 'rejoice', 'come',
]);
const MAX_STUTTER_WORDS = 4;

/** How a preacher announces the point. */
const BOTTOM_LINE =
  /\b(?:here(?:'|’)?s the (?:point|thing|truth)|the (?:bottom line|big idea|main point|takeaway) is|if you (?:only )?remember (?:one|nothing)(?: thing| else)?|write this down|don(?:'|’)?t miss this|hear me(?: on this)?|let me say (?:that|it) again)\b/i;
const MIN_WORDS_BESIDE_MARKER = 4;

/** The whole sentences of a run. What it begins or ends in the middle of is left out, and counted. */
export function wholeSentences(
  { startsClean, chunks }: SpokenRun,
  onDrop: (reason: 'not_whole_sentence') => void,
): SpokenSentence[] {
  const spoken = chunks.map((chunk) => ({ ...chunk, text: chunk.text.trim() })).filter(({ text }) => text);
  const text = spoken.map((chunk) => chunk.text).join(' ');

  let position = 0;
  const stretches = spoken.map((chunk) => {
    const start = position;
    position += chunk.text.length + 1;
    return { ...chunk, start, end: position - 1 };
  });

  const sentences: SpokenSentence[] = [];
  let start = 0;
  for (const { index, 0: mark } of text.matchAll(SENTENCE_END)) {
    const end = index + mark.length;
    if (!closesSentence(text, index, end)) continue;

    const heard = stretches.filter((stretch) => stretch.start < end && stretch.end > start);
    sentences.push({
      text: text.slice(start, end).trim().replace(SPACE_IN_UNSPACED, ''),
      lowConfidence: heard.some(({ confidence }) => !(confidence >= MIN_CONFIDENCE)),
      atMs: heard[0]?.atMs ?? 0,
    });
    start = end;
  }

  if (text.slice(start).trim()) onDrop('not_whole_sentence');
  if (!startsClean && sentences.shift()) onDrop('not_whole_sentence');
  return sentences;
}

/** A full stop of "Dr." and an ellipsis that goes on in a small letter end nothing. */
function closesSentence(text: string, markStart: number, markEnd: number): boolean {
  if (ABBREVIATION.test(text.slice(0, markStart + 1))) return false;
  const isEllipsis = /^(?:…|\.{2,})/.test(text.slice(markStart, markEnd));
  return !(isEllipsis && /^\s*\p{Ll}/u.test(text.slice(markEnd)));
}

const trailOf = (word: string) => /[^\p{L}\p{N}]*$/u.exec(word)?.[0] ?? '';
const keyOf = (word: string) => overlapWords(word).join(' ');

/** A sentence without its fillers and stutters. */
export function cleanSpokenSentence(sentence: string): string {
  const words: string[] = [];
  let beganWithFiller = false;

  for (const word of sentence.split(/\s+/).filter(Boolean)) {
    if (!SPOKEN_FILLERS.has(keyOf(word))) {
      words.push(word);
      continue;
    }
    const last = words.pop();
    if (last === undefined) beganWithFiller = true;
    else words.push(/[.!?]/.test(trailOf(word)) ? withTrail(last, trailOf(word)) : last);
  }

  const clean = withoutStutters(words)
    .join(' ')
    .replace(/\s+(?=[,;:.!?])/g, '')
    .replace(/^[,;:]\s*/, '')
    .replace(/,\s*(?=[,.!?])/g, '');
  return beganWithFiller ? clean.charAt(0).toUpperCase() + clean.slice(1) : clean;
}

function withTrail(word: string, trail: string): string {
  return word.slice(0, word.length - trailOf(word).length) + trail;
}

/** A phrase said twice in a row was begun twice. Said three times, it was meant. */
function withoutStutters(words: readonly string[]): string[] {
  const kept = [...words];
  const isSame = (at: number, other: number, length: number) =>
    at >= 0 &&
    other + length <= kept.length &&
    kept
      .slice(at, at + length)
      .map(keyOf)
      .join('|') ===
      kept
        .slice(other, other + length)
        .map(keyOf)
        .join('|');

  const findStutter = () => {
    for (let at = 0; at < kept.length; at++) {
      for (let length = MAX_STUTTER_WORDS; length > 0; length--) {
        const isMeant =
          isSame(at - length, at, length) ||
          isSame(at, at + 2 * length, length) ||
          kept.slice(at, at + length).some((word) => MEANT_TWICE.has(keyOf(word)));
        if (isSame(at, at + length, length) && !isMeant) return { at, length };
      }
    }
    return null;
  };

  for (let stutter = findStutter(); stutter; stutter = findStutter()) {
    const { at, length } = stutter;
    const last = at + length - 1;
    kept[last] = withTrail(kept[last] ?? '', trailOf(kept[last + length] ?? ''));
    kept.splice(at + length, length);
  }
  return kept;
}

/** By this, sentences are told to be the same. */
export function sentenceKey(sentence: string): string {
  return keyOf(sentence);
}

export function holdsBottomLineMarker(sentence: string): boolean {
  return BOTTOM_LINE.test(sentence);
}

export function isOnlyBottomLineMarker(sentence: string): boolean {
  return (
    holdsBottomLineMarker(sentence) &&
    overlapWords(sentence.replace(BOTTOM_LINE, ' ')).length < MIN_WORDS_BESIDE_MARKER
  );
}

/** Why a sentence cannot be a quote, or null when it can. */
export function quoteShapeProblem(sentence: string): 'too_short' | 'too_long' | 'multi_line' | null {
  const { minWords, maxWords, maxChars } = SOCIAL_QUOTE_LIMITS;
  const words = UNSPACED.test(sentence)
    ? overlapWords(sentence).length
    : sentence.split(/\s+/).filter(Boolean).length;

  if (/[\r\n\u2028\u2029]/.test(sentence)) return 'multi_line';
  if (words < minWords) return 'too_short';
  return words > maxWords || [...sentence].length > maxChars ? 'too_long' : null;
}
