import { chunk } from '../../utils/collections/chunk';
import { firstRepetition } from '../lines/lineKeys';
import type { Pass } from './passes';

/** Units that are always sung together, or one unit that is sung once. */
export interface Segment extends Pass {
  key: string;
  recurring: boolean;
}

/** A segment that is sung at least twice. */
export interface Block {
  key: string;
  occurrences: Segment[];
  first: Segment;
}

export function segmentsOf(unitKeys: readonly string[]): Segment[] {
  const countOf = (sequence: readonly string[]) =>
    unitKeys.filter((_, start) => sequence.every((key, at) => key === unitKeys[start + at])).length;

  function recurringRunAt(start: number): string[] {
    const run = unitKeys.slice(start, start + 1);
    const count = countOf(run);
    if (count < 2) return run;

    for (const next of unitKeys.slice(start + 1)) {
      // A unit that is sung far more often than the run has a life of its own.
      if (countOf([...run, next]) < count || countOf([next]) >= 2 * count) break;
      run.push(next);
    }
    return run;
  }

  const segments: Segment[] = [];
  let start = 0;

  while (start < unitKeys.length) {
    const run = recurringRunAt(start);
    for (const piece of chunk(run, firstRepetition(run).length)) {
      segments.push({
        start,
        end: start + piece.length,
        key: piece.join('\n\n'),
        recurring: countOf(piece) > 1,
      });
      start += piece.length;
    }
  }
  return segments;
}

/** The most frequent first, and among equals the earliest. */
export function blocksOf(segments: readonly Segment[]): Block[] {
  return [...Map.groupBy(segments, ({ key }) => key)]
    .flatMap(([key, occurrences]) => {
      const [first, second] = occurrences;
      return first && second ? [{ key, occurrences, first }] : [];
    })
    .sort((a, b) => b.occurrences.length - a.occurrences.length);
}
