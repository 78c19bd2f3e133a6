import { tokensOf } from './lineKeys';

const FUNCTION_WORDS = new Set(
  'a an the my our your his their thy of to and or but that with from as el la los las de y que'.split(' '),
);

const COORDINATING_WORDS = new Set(
  'and but or nor for so yet then y o pero und oder aber et ou mais'.split(' '),
);

export const endsSentence = (line: string) => /[.!?;。！？]["'”’)]*\s*$/.test(line);

export const endsSoftly = (line: string) => /[,:—–、，]["'”’)]*\s*$/.test(line);

export const endsOnFunctionWord = (line: string) => FUNCTION_WORDS.has(tokensOf(line).at(-1) ?? '');

/** Whether the line stops on a word that needs the next line to make sense. */
export function endsMidPhrase(line: string): boolean {
  return !endsSentence(line) && !endsSoftly(line) && endsOnFunctionWord(line);
}

/** In a song that is written with capitals at all, a small letter goes on with the line before. */
export const startsInLowerCase = (line: string) => /^\s*\p{Ll}/u.test(line);

export const startsWithCoordination = (line: string) => COORDINATING_WORDS.has(tokensOf(line)[0] ?? '');
