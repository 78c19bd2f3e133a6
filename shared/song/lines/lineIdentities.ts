import { classifyStanzaLines, type LyricUnit } from './classifyLines';
import { lineKey } from './lineKeys';
import { foldLineVariants } from './lineVariants';

/** For each line of each unit, what it shares with its repeats and small variations; empty when it is not sung. */
export function lineIdentities(units: readonly LyricUnit[]): string[][] {
  const verdicts = classifyStanzaLines(units);
  const keys = units.map(({ lines }, unit) =>
    lines.map((line, at) => (verdicts[unit]?.[at]?.cls === 'lyric' ? lineKey(line) : '')),
  );

  const folded = foldLineVariants(keys.flat());
  return keys.map((unitKeys) => unitKeys.map((key) => folded.get(key) ?? ''));
}
