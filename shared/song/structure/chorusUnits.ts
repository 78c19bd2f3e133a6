/*
 * Looks for the chorus by the lines that recur from unit to unit. Recurring lines that share a
 * unit are joined into families, directly or through other lines, and the family that returns most
 * like a chorus becomes the anchor. Repeated families that follow the anchor at a fixed distance
 * or lead into it are then added, and so are small gaps between them. Units of one family share
 * one Family object, so families can be compared by identity.
 */
import { countsOf } from '../../utils/collections/counting';
import { DisjointSets } from '../../utils/collections/DisjointSets';
import { fixedLag, isMostly, lagOfUnit, type Pass, passesWhere, unitsOf, within } from './passes';

/** Lines that recur together, and the units that they stand in. */
export interface Family {
  /**
   * Runs of adjacent units, so a chorus sung twice on end is one pass and does not count as
   * repeated.
   */
  passes: Pass[];
  first: number;
  distinctLines: number;
  /** With repeats. */
  lineCount: number;
  /** Most of its passes hold nothing but its own lines, unlike verses that share a refrain line. */
  isSectionShaped: boolean;
}

export interface ChorusStructure {
  /** By unit. */
  familyOf: (Family | undefined)[];
  unitLines: number[];
  chorusUnit: boolean[];
  chorusPasses: Pass[];
}

/** The line identities of each unit. */
type SongLines = readonly (readonly string[])[];

/**
 * Counts units and not lines: the inner set makes a line sung four times within one unit count
 * once, so it does not recur.
 */
export function recurringIdsOf(units: SongLines): Set<string> {
  const counts = countsOf(units.flatMap((ids) => [...new Set(ids)]));
  return new Set([...counts].flatMap(([id, count]) => (count > 1 ? id : [])));
}

/** Finds the chorus by the lines that recur; nothing when no family of them behaves like one. */
export function detectChorusUnits(units: SongLines): ChorusStructure | undefined {
  const familyOf = familiesOf(units);
  const families = [...new Set(familyOf)].filter((family) => family !== undefined);
  const repeated = families.filter(({ passes }) => passes.length >= 2);
  const [anchor] = repeated.filter((family) => !isOneLoop(family, familyOf)).sort(byChorusLikeness);
  if (!anchor) return undefined;

  const chorusFamilies = new Set<Family | undefined>([anchor]);
  const firstEnd = anchor.passes[0]?.end ?? 0;
  let keptLag = 0;

  for (const family of repeated) {
    // A lag of 1 is the unit right after an anchor pass. If the first anchor pass ends at 3 and
    // the lag is 2, unit 3 - 1 + 2 = 4 must hold this family or the anchor; otherwise the family
    // stays out.
    const lag = family === anchor ? undefined : fixedLag(family.passes, anchor.passes);
    if (!lag || ![family, anchor].some((one) => one === familyOf[firstEnd - 1 + lag])) continue;

    chorusFamilies.add(family);
    keptLag = Math.max(keptLag, lag);
  }

  const isChorusLike = (family: Family | undefined) =>
    chorusFamilies.has(family) ||
    (family && family.passes.length >= 2 && fixedLag(family.passes, anchor.passes));
  const before = anchor.passes.map(({ start }) => familyOf[start - 1]);

  for (const family of repeated) {
    // The family has to stand before the first anchor pass and lead into an anchor each time it is
    // sung. Other anchor passes may follow something chorus-like instead, as when the chorus comes
    // round again.
    const leadsIn = family.passes.every(({ end }) => familyOf[end] === anchor) && before[0] === family;
    if (
      family.isSectionShaped &&
      leadsIn &&
      before.every((other) => other === family || isChorusLike(other))
    ) {
      chorusFamilies.add(family);
    }
  }

  const inFamily = familyOf.map((family) => chorusFamilies.has(family));
  // Takes in a unit without recurring lines that has a chorus family on both sides, but no further
  // behind the anchor than the furthest family kept. With a keptLag of 0 nothing is filled.
  const fillsGap = (unit: number) =>
    !familyOf[unit] &&
    inFamily[unit - 1] &&
    inFamily[unit + 1] &&
    (lagOfUnit(unit, anchor.passes) ?? Infinity) <= keptLag;
  const chorusUnit = inFamily.map((isChorus, unit) => isChorus || Boolean(fillsGap(unit)));

  return {
    familyOf,
    unitLines: units.map((ids) => ids.length),
    chorusUnit,
    chorusPasses: passesWhere(chorusUnit, Boolean),
  };
}

function familiesOf(units: SongLines): (Family | undefined)[] {
  const recurring = recurringIdsOf(units);
  const sets = new DisjointSets<string>();
  const recurringByUnit = units.map((ids) => ids.filter((id) => recurring.has(id)));

  for (const [first = '', ...others] of recurringByUnit) {
    for (const id of others) sets.join(first, id);
  }
  // A unit without recurring lines has no root, and so no family.
  const roots = recurringByUnit.map(([first]) => first && sets.find(first));

  function familyOfRoot(root: string): Family {
    const passes = passesWhere(roots, (other) => other === root);
    const ids = passes.flatMap((pass) => within(recurringByUnit, pass).flat());
    const isPure = (pass: Pass) =>
      within(units, pass)
        .flat()
        .every((id) => recurring.has(id));

    return {
      passes,
      first: roots.indexOf(root),
      distinctLines: new Set(ids).size,
      lineCount: ids.length,
      isSectionShaped: isMostly(passes, isPure),
    };
  }

  const families = new Map([...new Set(roots)].map((root) => [root, root ? familyOfRoot(root) : undefined]));
  return roots.map((root) => families.get(root));
}

/** Two families that always come the same distance apart. */
function areStationary(a: Family, b: Family): boolean {
  const lag = fixedLag(a.passes, b.passes) ?? fixedLag(b.passes, a.passes);
  return a.passes.length === b.passes.length && lag !== undefined;
}

/** A family that only takes turns with its partners is one passage sung in a loop, not a returning chorus. */
function isOneLoop(family: Family, familyOf: ChorusStructure['familyOf']): boolean {
  // In A B A B both have two passes at one fixed lag, so neither can be the anchor. In A B A B A
  // the counts are 3 and 2, the two are not stationary, and A can.
  const span = { start: family.first, end: family.passes.at(-1)?.end ?? 0 };

  return unitsOf(span).every((unit) => {
    const other = familyOf[unit];
    return other === family || (other?.isSectionShaped && areStationary(family, other));
  });
}

/**
 * More passes win, then more lines, then the earlier start. Between section-shaped partners a
 * fixed distance apart the line count is skipped, so the earlier is preferred as anchor and the
 * later can join it by its lag.
 */
function byChorusLikeness(a: Family, b: Family): number {
  const arePartners = a.isSectionShaped && b.isSectionShaped && areStationary(a, b);
  return (
    b.passes.length - a.passes.length || (arePartners ? 0 : b.lineCount - a.lineCount) || a.first - b.first
  );
}
