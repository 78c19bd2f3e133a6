import { overlapWords } from '@shared/sundayPosts/wordOverlap';

/** A word as it was written, and as it is compared. */
export interface QuoteToken {
  /** The marks before the first letter or digit. */
  lead: string;
  core: string;
  /** The marks after the last one. */
  trail: string;
  /** Its words in small letters; empty for a token that is all marks. */
  key: string;
}

export function quoteTokensOf(text: string): QuoteToken[] {
  return text
    .split(/\s+/)
    .filter(Boolean)
    .map((piece) => {
      const trail = /[^\p{L}\p{N}]*$/u.exec(piece)?.[0] ?? '';
      const core = piece.slice(0, piece.length - trail.length);
      return {
        core,
        trail,
        lead: /^[^\p{L}\p{N}]*/u.exec(core)?.[0] ?? '',
        key: overlapWords(core).join(' '),
      };
    });
}

export const endsSentence = (marks: string) => /[!?]|(?<!\.)\.(?!\.)/.test(marks);
const isPause = (marks: string) => /[,;—–\-…]|\.{3}/.test(marks);
const isDash = (marks: string) => /[—–\-…]/.test(marks);

/** Whether the speaker paused before the token at `index`. */
export function isBoundary(tokens: readonly QuoteToken[], index: number): boolean {
  const before = tokens[index - 1];
  const here = tokens[index];
  return before !== undefined && here !== undefined && (isPause(before.trail) || isDash(here.lead));
}

export function hasPauseAfter(tokens: readonly QuoteToken[], end: number): boolean {
  return end === tokens.length ? isPause(tokens[end - 1]?.trail ?? '') : isBoundary(tokens, end);
}
