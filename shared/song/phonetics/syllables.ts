/*
 * Counts a line's syllables word by word, as the vowels of the dictionary's pronunciation or, for
 * an unknown word, by its spelling. The dictionary must be loaded first, even for words that end
 * up being spelled out.
 */
import { isVowelPhoneme, pronunciationOf, spokenWordsOf } from './pronunciation';

const SYLLABIC_CHARACTER = /[\p{Script=Hangul}\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/gu;
const LETTERS_PER_SYLLABLE = 2.5;

export function countSyllables(line: string): number {
  return spokenWordsOf(line).reduce((sum, word) => sum + syllablesOfWord(word), 0);
}

function syllablesOfWord(word: string): number {
  return pronunciationOf(word)?.filter(isVowelPhoneme).length || syllablesBySpelling(word);
}

function syllablesBySpelling(word: string): number {
  const letters = word
    .normalize('NFD')
    .toLowerCase()
    .replace(/[^a-z]/g, '');
  // No Latin letters are left: characters of the listed scripts count one each, and other scripts
  // are estimated by length, so 6 letters give 3.
  if (!letters)
    return word.match(SYLLABIC_CHARACTER)?.length ?? Math.ceil(word.length / LETTERS_PER_SYLLABLE);
  if (letters.length <= 3) return 1;

  // Drops endings that are mostly silent, but keeps "le", so "table" still has two. A leading y is
  // no vowel.
  const sounded = letters.replace(/(?:[^laeiouy]es|ed|[^laeiouy]e)$/, '').replace(/^y/, '');
  return sounded.match(/[aeiouy]{1,2}/g)?.length ?? 1;
}
