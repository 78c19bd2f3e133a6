/*
 * Gives sung units a role by where their line families stand relative to the chorus passes. The
 * steps run from general to special, and a later one overwrites an earlier: roles by family,
 * bridges before the last chorus, the ending, and then the closing tag. A unit that fits none
 * stays undefined, which leaves its section to the segment rules.
 */
import type { ChorusStructure, Family } from './chorusUnits';
import { lengthOf, type Pass, passesWhere, unitsOf, within } from './passes';

export type UnitRole = 'chorus' | 'bridge' | 'pre-chorus' | 'ending' | 'tag';

const MIN_RAMP_LINES = 3;
export const MAX_CODA_UNITS = 3;

/**
 * Compares in whole numbers: of 10 units, position 7 is in the last third (21 >= 20) and position
 * 6 is not (18 >= 20 is false).
 */
export const isInLastThird = (unit: number, unitCount: number) => 3 * unit >= 2 * unitCount;

/**
 * Infinity makes the tests for standing after the second chorus fail when there is no second one.
 */
export const secondChorusOf = (passes: readonly Pass[] = []) => passes[1]?.start ?? Infinity;

/** What each unit is, judged by where it stands among the choruses. */
export function unitRolesOf(structure: ChorusStructure): (UnitRole | undefined)[] {
  const { familyOf, chorusUnit, chorusPasses } = structure;
  const secondChorus = secondChorusOf(chorusPasses);
  const preChorus = preChorusFamiliesOf(structure);

  const roles = familyOf.map((family, unit): UnitRole | undefined => {
    if (chorusUnit[unit]) return 'chorus';
    if (!family) return undefined;
    if (family.first > secondChorus) return 'bridge';
    return preChorus.has(family) ? 'pre-chorus' : undefined;
  });

  const lastChorus = chorusPasses.at(-1) ?? { start: 0, end: 0 };
  for (const { start, end } of passesWhere(familyOf, (family) => !family)) {
    if (start > secondChorus && chorusUnit[start - 1] && end <= lastChorus.start)
      roles.fill('bridge', start, end);
  }

  const tail = { start: lastChorus.end, end: roles.length };
  // A family first sung before the tail rules out an ending, since the song then closes on lines
  // already heard. An empty tail passes, and the fill changes nothing.
  const isEnding =
    tail.start > secondChorus &&
    isInLastThird(tail.start, roles.length) &&
    lengthOf(tail) <= MAX_CODA_UNITS &&
    within(familyOf, tail).every((family) => !family || family.first >= tail.start);
  if (isEnding) roles.fill('ending', tail.start);

  return roles.fill('tag', roles.length - closingTagLengthOf(structure));
}

function preChorusFamiliesOf({
  familyOf,
  chorusUnit,
  chorusPasses,
  unitLines,
}: ChorusStructure): Set<Family> {
  const isRampFamily = (family: Family | undefined): family is Family =>
    family !== undefined &&
    family.passes.length >= 2 &&
    family.first < secondChorusOf(chorusPasses) &&
    family.distinctLines >= 2 &&
    !family.passes.flatMap(unitsOf).some((unit) => chorusUnit[unit]);

  // What comes before every chorus cannot be told from the chorus itself.
  if (chorusPasses.every(({ start }) => isRampFamily(familyOf[start - 1]))) return new Set();

  const ramps = passesWhere(familyOf, isRampFamily).map((ramp) => ({
    families: new Set(within(familyOf, ramp)),
    leadsIn:
      chorusUnit[ramp.end] && within(unitLines, ramp).reduce((sum, lines) => sum + lines) >= MIN_RAMP_LINES,
  }));

  return new Set(
    familyOf.filter(isRampFamily).filter((family) => {
      // The runs that hold this family must agree on their families. Runs {A, B} and {A, B}
      // qualify both. With {A, B} and {B}, A has one run only, and B has a run of size 1 against a
      // company of 2, so both drop out.
      const own = ramps.filter(({ families }) => families.has(family));
      const company = new Set(own.flatMap(({ families }) => [...families]));
      return (
        own.length >= 2 && own.every(({ families, leadsIn }) => leadsIn && families.size === company.size)
      );
    }),
  );
}

/** The units by which the last chorus sings its second half more often than any before. */
function closingTagLengthOf({ familyOf, chorusUnit, chorusPasses }: ChorusStructure): number {
  // The family that opens the first chorus is excluded below, so singing the chorus again from its
  // start is not taken for a tag.
  const family = familyOf.at(-1);
  const last = family?.passes.at(-1);
  if (!family || !last || family.passes.length < 2 || family === familyOf[chorusPasses[0]?.start ?? 0])
    return 0;

  // If the earlier passes are 1 unit long and the last is 3, extra is 2 and the song's last two
  // units become the tag. Four or more extra units give 0.
  const extra = lengthOf(last) - Math.max(...family.passes.slice(0, -1).map(lengthOf));
  return within(chorusUnit, last).every(Boolean) && extra >= 1 && extra <= MAX_CODA_UNITS ? extra : 0;
}
