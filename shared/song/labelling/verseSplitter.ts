import { chunk } from '../../utils/collections/chunk';
import { lineKey } from '../lines/lineKeys';
import { countSyllables } from '../phonetics/syllables';
import type { SungUnit } from './sungUnits';
import type { UnitRun } from './unitRuns';

const MIN_UNITS_PER_VERSE = 2;
const MIN_LINES_FOR_HALVES = 12;
const ONE_VERSE_LIMIT = 7;
/** Eight is left out: whatever fits it fits four as well, and then neither would be taken. */
const VERSE_LENGTHS = [4, 5, 6, 7];
const MIN_VERSE_LENGTH = 4;
const MAX_HYMN_VERSES = 8;
const SYLLABLE_TOLERANCE = 1;

interface VerseLine {
  key: string;
  syllables: number;
  endsSentence: boolean;
}

/** Cuts a run of verse slides into the verses that it is made of. */
export function splitVerseRun(run: UnitRun, hasChorus: boolean): UnitRun[] {
  const { units } = run;
  if (run.type !== 'verse' || run.fixed || units.length < 2 * MIN_UNITS_PER_VERSE) return [run];

  const lines = units.flatMap((unit) => unit.lines).map(describeLine);
  const splitPoints = splitPointsOf(units);
  const cutsAt = (rows: number[]) => {
    const cuts = [0, ...rows.map((row) => splitPoints.get(row) ?? Number.NaN), units.length];
    const leavesVerses = cuts.slice(1).every((end, at) => end - (cuts[at] ?? 0) >= MIN_UNITS_PER_VERSE);
    return leavesVerses ? [cuts] : [];
  };

  const fitting = hasChorus
    ? halvingRowsOf(lines, [...splitPoints.keys()])
        .flatMap((row) => cutsAt([row]))
        .slice(0, 1)
    : hymnRowsOf(lines).flatMap(cutsAt);
  const [cuts] = fitting;
  if (!cuts || fitting.length > 1) return [run];

  return cuts.slice(1).map((end, at) => ({ ...run, units: units.slice(cuts[at], end) }));
}

function describeLine(text: string): VerseLine {
  return { key: lineKey(text), syllables: countSyllables(text), endsSentence: /[.!?]["'”’]*\s*$/.test(text) };
}

/** From the row at which a unit starts a stanza, to that unit's position. */
function splitPointsOf(units: readonly SungUnit[]): Map<number, number> {
  const points = new Map<number, number>();
  let row = 0;

  for (const [at, unit] of units.entries()) {
    if (at > 0 && unit.stanza !== units[at - 1]?.stanza) points.set(row, at);
    row += unit.lines.length;
  }
  return points;
}

/** Whether the lines could be sung to the tune of the model, as far as they go. */
function matchesMetre(lines: readonly VerseLine[], model: readonly VerseLine[]): boolean {
  return lines.every(
    ({ syllables }, at) => Math.abs(syllables - (model[at]?.syllables ?? -Infinity)) <= SYLLABLE_TOLERANCE,
  );
}

function isRegular(verse: readonly VerseLine[]): boolean {
  return verse.length % 2 === 0 && matchesMetre(verse.slice(verse.length / 2), verse);
}

/** Before a chorus there are at most two verses: they open or close alike, or are two equal halves. */
function halvingRowsOf(lines: readonly VerseLine[], rows: readonly number[]): number[] {
  const leavingVerses = rows.filter((row) => Math.min(row, lines.length - row) >= MIN_VERSE_LENGTH);
  const echoing = leavingVerses.filter(
    (row) => lines[row]?.key === lines[0]?.key || lines[row - 1]?.key === lines.at(-1)?.key,
  );
  const halving = leavingVerses.filter(
    (row) =>
      lines.length >= MIN_LINES_FOR_HALVES &&
      Math.abs(row - lines.length / 2) <= 1 &&
      isRegular(lines.slice(0, row)) &&
      matchesMetre(lines.slice(row), lines),
  );
  return [...echoing, ...halving];
}

/** For each verse length that fits the hymn, the rows at which its later verses start. */
function hymnRowsOf(lines: readonly VerseLine[]): number[][] {
  const isPunctuated = lines.filter(({ endsSentence }) => endsSentence).length >= 2;
  const repeatsLines = new Set(lines.map(({ key }) => key)).size < lines.length;
  if (lines.length <= ONE_VERSE_LIMIT || (!isPunctuated && repeatsLines)) return [];

  return VERSE_LENGTHS.flatMap((length) => {
    const verses = chunk(lines, length).filter((verse) => verse.length >= MIN_VERSE_LENGTH);
    const [first = []] = verses;
    const endsWell = isPunctuated
      ? verses.slice(0, -1).every((verse) => verse.at(-1)?.endsSentence)
      : isRegular(first);

    const fits =
      lines.length >= 2 * length &&
      verses.length <= MAX_HYMN_VERSES &&
      endsWell &&
      verses.every((verse) => matchesMetre(verse, first));
    return fits ? [verses.slice(1).map((_, at) => (at + 1) * length)] : [];
  });
}
