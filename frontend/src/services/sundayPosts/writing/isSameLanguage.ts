import { overlapWords } from '@shared/sundayPosts/wordOverlap';

/** Two translations of a verse into one language share at least so many of their words; into two, hardly a name. */
const SHARED_WORDS = 0.2;

/** Whether two translations of the same verse are in one language. */
export function isSameLanguage(verse: string, other: string): boolean {
  const [fewer, more] = [verse, other]
    .map((text) => new Set(overlapWords(text)))
    .sort((a, b) => a.size - b.size);
  return !fewer || !more || [...fewer].filter((word) => more.has(word)).length >= fewer.size * SHARED_WORDS;
}
