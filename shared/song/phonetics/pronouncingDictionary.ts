import { dictionary } from 'cmu-pronouncing-dictionary';

/**
 * A line for each word, in order: the word, a space and its phonemes. The page's build puts the finished text in
 * place of this module, because making an object of 135,000 words would stall the page for half a second.
 */
export const DICTIONARY_TEXT = Object.entries(dictionary)
  .map(([word, phonemes]) => `${word} ${phonemes}\n`)
  .sort()
  .join('');
