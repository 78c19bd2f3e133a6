import { tokensOf } from './lineKeys';

const FUNCTION_WORDS = new Set(
  'a an the my our your his their thy of to and or but that with from as el la los las de y que'.split(' '),
);

export const endsSentence = (line: string) => /[.!?;。！？]["'”’)]*\s*$/.test(line);

export const endsSoftly = (line: string) => /[,:—–、，]["'”’)]*\s*$/.test(line);

/** Whether the line stops on a word that needs the next line to make sense. */
export function endsMidPhrase(line: string): boolean {
  return !endsSentence(line) && !endsSoftly(line) && FUNCTION_WORDS.has(tokensOf(line).at(-1) ?? '');
}
