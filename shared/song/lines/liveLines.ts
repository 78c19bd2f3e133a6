import { countsOf } from '../../utils/collections/counting';
import { DisjointSets } from '../../utils/collections/DisjointSets';
import { tokensOf } from './lineKeys';

type AdLibKind = 'header' | 'vocable' | 'tag' | 'call-in' | 'guiding';

export interface SongLine {
  /** The line's position among all lines of the song. */
  index: number;
  text: string;
  unit: number;
  followsMetadata: boolean;
}

/** A line that is not metadata, with what the ad-lib passes ask about it. */
export interface LiveLine extends SongLine {
  tokens: string[];
  key: string;
  /** Shared by recurring lines that stand next to each other; absent for a line that occurs once. */
  family?: string;
  startsUnit: boolean;
  endsUnit: boolean;
  /** In a song without stanza breaks: the line comes right after a repeated passage. */
  closesPass: boolean;
  mark?: AdLibKind;
}

export function describeLiveLines(lines: readonly SongLine[]): LiveLine[] {
  const tokens = lines.map(({ text }) => tokensOf(text));
  const keys = tokens.map((words) => words.join(' '));
  const families = familiesOf(keys);
  const isWalled = lines[0]?.unit !== lines.at(-1)?.unit;

  return lines.map((line, at) => ({
    ...line,
    tokens: tokens[at] ?? [],
    key: keys[at] ?? '',
    family: families[at],
    startsUnit: lines[at - 1]?.unit !== line.unit,
    endsUnit: lines[at + 1]?.unit !== line.unit,
    closesPass: !isWalled && families[at - 1] !== undefined && families[at + 1] !== families[at - 1],
  }));
}

function familiesOf(keys: readonly string[]): (string | undefined)[] {
  const counts = countsOf(keys.filter(Boolean));
  const recurs = (key: string) => (counts.get(key) ?? 0) > 1;
  const sets = new DisjointSets<string>();

  for (const [at, key] of keys.entries()) {
    const next = keys[at + 1] ?? '';
    if (recurs(key) && recurs(next)) sets.join(key, next);
  }
  return keys.map((key) => (recurs(key) ? sets.find(key) : undefined));
}
