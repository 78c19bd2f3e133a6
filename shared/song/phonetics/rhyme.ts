/*
 * Scores the rhyme of two lines from 0 to 1 by their last words. Words that the dictionary knows
 * are compared by their sounds from the last stressed vowel on; if either is unknown, both are
 * compared by a phonetic code of their spelling. Comparing two different words needs
 * ensurePronunciations() to have finished, since pronunciationOf throws before that.
 */
import { doubleMetaphone } from 'double-metaphone';
import { isVowelPhoneme, pronunciationOf, spokenWordsOf } from './pronunciation';

interface Rhyme {
  score: number;
  type: 'none' | 'perfect' | 'slant' | 'weak';
}

const NONE: Rhyme = { score: 0, type: 'none' };
const WEAK: Rhyme = { score: 0.4, type: 'weak' };

const LIKE_SOUNDING = ['P B T D K G', 'F V TH DH HH', 'S Z SH ZH CH JH', 'M N NG', 'L R', 'W Y'];
/**
 * Maps a consonant to its whole group, so two consonants sound alike when they give the same
 * string.
 */
const CONSONANT_CLASS = new Map(
  LIKE_SOUNDING.flatMap((group) => group.split(' ').map((consonant) => [consonant, group])),
);

/** How well the last words of two lines rhyme. A word does not rhyme with itself. */
export function scoreRhyme(line1: string, line2: string): Rhyme & { tail1?: string; tail2?: string } {
  const [tail1, tail2] = [line1, line2].map((line) => spokenWordsOf(line).at(-1)?.toLowerCase());
  const rhyme = tail1 && tail2 && tail1 !== tail2 ? rhymeOfWords(tail1, tail2) : NONE;
  return { ...rhyme, tail1, tail2 };
}

function rhymeOfWords(word1: string, word2: string): Rhyme {
  const [sounds1, sounds2] = [pronunciationOf(word1), pronunciationOf(word2)];
  if (sounds1 && sounds2) return rhymeOfParts(rhymingPart(sounds1), rhymingPart(sounds2));

  // Only the primary codes are compared, and an empty code matches nothing.
  const [code] = doubleMetaphone(word1);
  return code && code === doubleMetaphone(word2)[0] ? WEAK : NONE;
}

/** From the last stressed vowel on, without the stresses. */
function rhymingPart(phonemes: readonly string[]): string[] {
  const stressed = phonemes.findLastIndex((phoneme) => /[12]$/.test(phoneme));
  // Without a stress the last vowel starts the part; without a vowel the whole word is used.
  const start = stressed < 0 ? phonemes.findLastIndex(isVowelPhoneme) : stressed;
  return phonemes.slice(Math.max(start, 0)).map((phoneme) => phoneme.replace(/\d$/, ''));
}

function rhymeOfParts(part1: readonly string[], part2: readonly string[]): Rhyme {
  if (part1.join() === part2.join()) return { score: 1, type: 'perfect' };
  // The parts normally start with the vowel, so "love" and "move" score 0 despite their shared
  // ending.
  if (part1[0] !== part2[0]) return NONE;

  // A missing phoneme becomes an empty string, which matches no sound. Vowels have no class and
  // must be equal.
  const classOf = (phoneme = '') => CONSONANT_CLASS.get(phoneme) ?? phoneme;
  const agreeing = part1.filter((phoneme, index) => classOf(phoneme) === classOf(part2[index]));
  // Dividing by the longer part makes extra sounds cost. "time" and "mine" agree in 2 of 2 (0.8),
  // "friend" and "again" in 2 of 3 (0.7), "day" and "grace" in 1 of 2 (0.5).
  const agreement = agreeing.length / Math.max(part1.length, part2.length);

  if (agreement === 1) return { score: 0.8, type: 'slant' };
  if (agreement >= 0.6) return { score: 0.7, type: 'slant' };
  return agreement >= 0.4 ? { score: 0.5, type: 'slant' } : WEAK;
}
