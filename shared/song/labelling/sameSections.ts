/*
 * Decides which runs repeat one section, so that they can share a number. Runs fall into one set
 * when they share a key, or when the `home` of a unit lies in a run of the same type. Choruses are
 * first sorted into at most two kinds by the lines they share, and that kind then serves as the
 * key of their units without a `home`.
 */
import { DisjointSets } from '../../utils/collections/DisjointSets';
import { firstRepetition } from '../lines/lineKeys';
import { idsOf } from '../structure/evidence';
import type { SungUnit } from './sungUnits';
import type { UnitRun } from './unitRuns';

const MAX_CHORUS_KINDS = 2;
const MIN_CHORUS_LINES = 3;

/** Joins the runs that are one section sung again. */
export function sameSectionsOf(runs: readonly UnitRun[]): DisjointSets<UnitRun> {
  const chorusKinds = chorusKindsOf(runs);
  const sets = new DisjointSets<UnitRun>();
  const firstRunOfKey = new Map<string, UnitRun>();

  function keysOf(run: UnitRun): string[] {
    const { type, units } = run;
    // A verse gets one key from the exact words of its units together, so two verses with a single
    // slide in common stay apart. Other types join on any one unit.
    if (type === 'verse')
      return [`verse ${firstRepetition(units.map(({ exactKey }) => exactKey)).join('\n')}`];

    const keyOf = ({ home, section, sectionNumber, key }: SungUnit) => {
      if (chorusKinds.has(run) && home === undefined) return `kind ${chorusKinds.get(run)}`;
      return type === 'bridge' && section === 'bridge' && sectionNumber
        ? `number ${sectionNumber}`
        : `${type} ${key}`;
    };
    return units.map(keyOf);
  }

  for (const run of runs) {
    for (const key of keysOf(run)) {
      sets.join(firstRunOfKey.get(key) ?? run, run);
      if (!firstRunOfKey.has(key)) firstRunOfKey.set(key, run);
    }

    const homes = run.units.map(({ home }) => home);
    const homeRun = runs.find(({ units }) => units.some(({ index }) => homes.includes(index)));
    if (homeRun?.type === run.type) sets.join(homeRun, run);
  }
  return sets;
}

/** A song has one chorus, or two when the second shares few lines with the first. */
function chorusKindsOf(runs: readonly UnitRun[]): Map<UnitRun, number> {
  const kinds: Set<string>[] = [];
  const kindOfRun = new Map<UnitRun, number>();

  for (const group of chorusGroupsOf(runs)) {
    const ids = [...new Set(idsOf(group.flatMap(({ units }) => units)))];
    // The smaller set is the measure: a two-line excerpt of a four-line chorus scores 2 / 2 = 1,
    // not 0.5.
    const overlaps = kinds.map(
      (kind) => ids.filter((id) => kind.has(id)).length / Math.min(ids.length, kind.size),
    );
    const most = Math.max(0, ...overlaps);

    const isNew = most < 0.5 && ids.length >= MIN_CHORUS_LINES && kinds.length < MAX_CHORUS_KINDS;
    // The first group founds a kind whatever its length. A later one that is too short, or finds
    // two kinds already, goes to the nearest kind even with little overlap.
    const kind = kinds.length === 0 || isNew ? kinds.push(new Set(ids)) - 1 : overlaps.indexOf(most);
    if (most >= 0.5) {
      for (const id of ids.filter((one) => !kinds.some((known) => known.has(one)))) kinds[kind]?.add(id);
    }

    for (const run of group) kindOfRun.set(run, kind);
  }
  return kindOfRun;
}

function chorusGroupsOf(runs: readonly UnitRun[]): UnitRun[][] {
  const isChorus = (run?: UnitRun) => run?.type === 'chorus' && run.units[0]?.firstType === 'chorus';
  const groups: UnitRun[][] = [];

  for (const [at, run] of runs.entries()) {
    if (!isChorus(run)) continue;

    // Neighbouring choruses are compared as one group, unless a loop wall parts them.
    if (isChorus(runs[at - 1]) && !run.units[0]?.hasLoopWall) groups.at(-1)?.push(run);
    else groups.push([run]);
  }
  return groups;
}
