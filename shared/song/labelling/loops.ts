import { countsOf } from '../../utils/collections/counting';
import { recurringIdsOf } from '../structure/chorusUnits';

/** The line identities of each unit. */
type SongLines = readonly (readonly string[])[];

function splitAt(units: SongLines, unit: number) {
  return { backwards: units.slice(0, unit).flat().reverse(), onwards: units.slice(unit).flat() };
}

/** For each unit, whether a repeated passage starts or ends right before it. */
export function loopBoundariesOf(units: SongLines): boolean[] {
  const recurring = recurringIdsOf(units);
  const song = units.flat();

  function alwaysGoTogether(first: string, second: string): boolean {
    const areAdjacent = song.every((id, at) => (id === first) === (song[at + 1] === second));
    return areAdjacent || units.every((ids) => ids.includes(first) === ids.includes(second));
  }

  const opensUniquePassage = (lines: string[]) =>
    lines.length >= 2 && !lines.slice(0, 2).some((id) => recurring.has(id));

  return units.map((_, unit) => {
    const { backwards, onwards } = splitAt(units, unit);
    const [[before], [after]] = [backwards, onwards];
    if (before === undefined || after === undefined) return false;

    if (recurring.has(before))
      return recurring.has(after) ? !alwaysGoTogether(before, after) : opensUniquePassage(onwards);
    return recurring.has(after) && opensUniquePassage(backwards);
  });
}

/** For each unit, whether it starts where one looped passage gives way to another, as it does elsewhere too. */
export function loopWallsOf(units: SongLines): boolean[] {
  const keys = units.map((_, unit) => {
    const { backwards, onwards } = splitAt(units, unit);
    const [before, after] = [openingLoopOf(backwards), openingLoopOf(onwards)];
    return before && after && !before.some((id) => after.includes(id)) ? JSON.stringify([before, after]) : '';
  });

  const counts = countsOf(keys.filter(Boolean));
  return keys.map((key) => (counts.get(key) ?? 0) >= 2);
}

/** The shortest passage of two or more lines that is sung twice over at the start. */
function openingLoopOf(lines: readonly string[]): string[] | undefined {
  for (let length = 2; length * 2 <= lines.length; length++) {
    const passage = lines.slice(0, length);
    if (passage.every((id, at) => id === lines[length + at])) return passage;
  }
  return undefined;
}
