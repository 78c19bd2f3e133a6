import { createHmac } from 'node:crypto';
import type { CodedSlide } from '@cloud/autopilot/context';
import { ANCHOR_STOPWORDS, RESTORABLE_STOPWORDS, STOPWORDS } from './wordLists';

// Turns words into keyed codes. The relay codes what it hears by the same rules and compares, so every rule here is part
// of what the two have agreed on. Slides and songs have rules of their own, which differ in more than they share.

type SlideCodes = Pick<CodedSlide, 'wordCodes' | 'keywordCodes' | 'anchorCodes' | 'wordCount'>;

const CODE_BYTES = 16;
const MIN_KEYWORDS = 4;
const ANCHOR_WORD_COUNT = 6;
const ANCHOR_MIN_CONTENT_WORDS = 2;
const FINGERPRINT_WORDS = 4;

/** The runs of plain letters and digits, joined by single blanks. A letter with an accent separates like a comma. */
export function charNormalize(text: string): string {
  return text
    .normalize('NFC')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();
}

/** Single letters stay, unlike in a slide. */
function tokenizeHint(text: string): string[] {
  return charNormalize(text).split(' ').filter(Boolean);
}

export function tokenizeSlide(text: string): string[] {
  return tokenizeHint(text).filter((token) => token.length > 1 || /\d/.test(token));
}

export function extractKeywords(words: Iterable<string>): string[] {
  const given = [...words];
  const keywords = new Set(given.filter((word) => !STOPWORDS.has(word)));

  for (const word of given) {
    if (keywords.size >= MIN_KEYWORDS) break;
    if (RESTORABLE_STOPWORDS.has(word)) keywords.add(word);
  }
  return [...keywords];
}

/** The key is used as the text that it is, even where that text spells bytes. */
function digest(input: string, key: string): Buffer {
  return createHmac('sha256', key).update(input).digest().subarray(0, CODE_BYTES);
}

const hmac = (input: string, key: string) => digest(input, key).toString('hex');

type WordCoder = (word: string) => string;

/** A service says the same words again and again, and a long one is coded anew at every edit. */
function remembering(code: WordCoder): WordCoder {
  const known = new Map<string, string>();

  return (word) => {
    const coded = known.get(word) ?? code(word);
    known.set(word, coded);
    return coded;
  };
}

export const slideWordCoder = (key: string) => remembering((word) => hmac(word, key));

export function encodeSlide(text: string, code: WordCoder): SlideCodes {
  const tokens = tokenizeSlide(text);
  const contentWords = tokens.filter((token) => !ANCHOR_STOPWORDS.has(token));

  return {
    wordCodes: tokens.map(code),
    keywordCodes: extractKeywords(tokens).map(code),
    anchorCodes:
      contentWords.length < ANCHOR_MIN_CONTENT_WORDS
        ? null
        : contentWords.slice(0, ANCHOR_WORD_COUNT).map(code),
    wordCount: tokens.length,
  };
}

/** The code of the first four words, by which a reading of the verse is recognised. */
export function encodeHintFingerprint(text: string, key: string): string | null {
  const tokens = tokenizeHint(text);
  return tokens.length < FINGERPRINT_WORDS ? null : hmac(tokens.slice(0, FINGERPRINT_WORDS).join(' '), key);
}

const hmacFollowerCode = (input: string, key: string) => digest(input, key).toString('base64url');

export const followerWordCoder = (key: string) => remembering((word) => hmacFollowerCode(`lfw|${word}`, key));

/** Of three words, joined by single blanks. */
export const hashFollowerTrigram = (trigram: string, key: string) => hmacFollowerCode(`lft|${trigram}`, key);
