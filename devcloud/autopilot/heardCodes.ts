import { createHmac } from 'node:crypto';

// Codes of what was heard, to compare with those that the program sent. They are worked out here by the agreed rules and
// without the program's code: a mistake on either side shows as a slide or a song that nobody follows.

const codeOf = (text: string, key: string) =>
  createHmac('sha256', key).update(text, 'utf8').digest().subarray(0, 16);

/** Of each word, as on a slide. */
export function slideWordCodes(speech: string, key: string): Set<string> {
  const words = speech.toLowerCase().match(/[a-z0-9]+/g) ?? [];
  return new Set(words.map((word) => codeOf(word, key).toString('hex')));
}

const sungWords = (speech: string) =>
  (speech.toLowerCase().match(/[a-z']+/g) ?? []).filter((word) => word !== "'");

/** Of each word of a song. */
export function sungWordCodes(speech: string, key: string): string[] {
  return sungWords(speech).map((word) => codeOf(`lfw|${word}`, key).toString('base64url'));
}

/** Of all runs of three words. */
export function sungTrigramCodes(speech: string, key: string): string[] {
  const words = sungWords(speech);
  return words
    .slice(2)
    .map((last, index) =>
      codeOf(`lft|${words[index]} ${words[index + 1]} ${last}`, key).toString('base64url'),
    );
}
