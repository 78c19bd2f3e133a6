import type { SectionType } from '../sections';
import { lowestFreeNumber } from '../text/sectionNumbers';
import { sameSectionsOf } from './sameSections';
import { numbersLoneSection, type SectionProfile } from './sectionProfile';
import type { UnitRun } from './unitRuns';

/** The most sections of a type that a song is believed to have, with a chorus and without one. */
const CEILINGS: [SectionType, number, number][] = [
  ['verse', 6, 8],
  ['bridge', 2, 2],
  ['pre-chorus', 2, 2],
  ['tag', 2, 2],
  ['ending', 1, 1],
  ['intro', 1, 1],
];

/** The distinct sections of a type: a fixed one by its number, any other by the run that stands for it. */
function sectionsOfType(runs: readonly UnitRun[], type: SectionType): Map<UnitRun, UnitRun | number> {
  const sets = sameSectionsOf(runs);
  const ofType = runs.filter((run) => run.type === type && (!run.fixed || run.fixed.section));

  return new Map(
    ofType.map((run) => {
      const fixed =
        run.fixed ?? ofType.find((other) => other.fixed && sets.find(other) === sets.find(run))?.fixed;
      return [run, fixed ? (fixed.sectionNumber ?? 1) : sets.find(run)];
    }),
  );
}

/** Joins neighbouring runs while a type has too many sections. Answers the types that still have. */
export function applyCeilings(runs: UnitRun[]): Set<SectionType> {
  const hasChorus = runs.some(({ type }) => type === 'chorus');
  const unsure = new Set<SectionType>();

  for (const [type, withChorus, without] of CEILINGS) {
    const ceiling = hasChorus ? withChorus : without;

    while (!unsure.has(type) && new Set(sectionsOfType(runs, type).values()).size > ceiling) {
      if (!joinShortestPair(runs, type)) unsure.add(type);
    }
  }
  return unsure;
}

function joinShortestPair(runs: UnitRun[], type: SectionType): boolean {
  const isOpen = (run: UnitRun) => run.type === type && !run.fixed;

  const pairs = runs.flatMap((run, at) => {
    const next = runs[at + 1];
    const { followsBlank, hasKnownWall, hasLoopWall } = next?.units[0] ?? {};
    if (!next || !isOpen(run) || !isOpen(next) || followsBlank || hasKnownWall || hasLoopWall) return [];

    const units = [...run.units, ...next.units];
    return [{ at, joined: { ...run, units }, lineCount: units.flatMap(({ lines }) => lines).length }];
  });

  const [shortest] = pairs.sort((a, b) => a.lineCount - b.lineCount);
  if (shortest) runs.splice(shortest.at, 2, shortest.joined);
  return shortest !== undefined;
}

/** A section that is the only one of its type goes without a number, unless it is a verse or the church numbers those. */
export function numberRuns(
  runs: readonly UnitRun[],
  profile: SectionProfile | undefined,
): Map<UnitRun, number> {
  const numbers = new Map<UnitRun, number>();

  for (const type of new Set(runs.map((run) => run.type))) {
    const sections = sectionsOfType(runs, type);
    const distinct = [...new Set(sections.values())];
    if (type !== 'verse' && distinct.length === 1 && !numbersLoneSection(profile, type)) continue;

    const taken = new Set(distinct.filter((section) => typeof section === 'number'));
    for (const section of distinct) {
      const number = typeof section === 'number' ? section : lowestFreeNumber(taken);
      taken.add(number);
      for (const [run, its] of sections) if (its === section) numbers.set(run, number);
    }
  }
  return numbers;
}
