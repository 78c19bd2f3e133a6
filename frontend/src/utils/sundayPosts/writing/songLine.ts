import { findOverlap, type OverlapReason, type OverlapSources } from '@shared/sundayPosts/wordOverlap';
import type { PostSource } from './postSource';

export type SongLineProblem = 'missing' | 'shape' | 'title' | 'too_long' | OverlapReason;

/** They would start or end a bold part. */
const MARKERS = /[*_]/g;
const REFUSED = /[\r\n\u2028\u2029*_#@"“”]/;

/** The picture of a song sets its title, once and as it is written, into a line of the writer's. */
export function songLineRule(
  source: PostSource,
  pictureLine: unknown,
  overlap: OverlapSources,
  mostCharacters: number,
): { source: PostSource } | { reason: SongLineProblem } {
  const line = typeof pictureLine === 'string' ? pictureLine.trim() : '';
  if (!line) return { reason: 'missing' };
  if (REFUSED.test(line)) return { reason: 'shape' };

  const title = source.words.replace(MARKERS, '').trim() || source.words;
  const around = line.split(title);
  if (around.length !== 2) return { reason: 'title' };
  if ([...line].length > mostCharacters) return { reason: 'too_long' };

  for (const part of around) {
    const reason = findOverlap(part, overlap);
    if (reason) return { reason };
  }
  return { source: { ...source, words: line, boldTitle: title } };
}
