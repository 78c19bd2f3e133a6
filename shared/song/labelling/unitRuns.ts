/*
 * Groups a song's units into runs that each stand for one section, and tells which runs are
 * locked. A unit is compared only with the one right before it, so a run grows link by link, while
 * its type and fixed label come from its first unit.
 */
import type { SectionType } from '../sections';
import type { SectionRule } from '../structure/evidence';
import type { SectionIdentity } from '../text/lyricBlock';
import type { SungSong, SungUnit } from './sungUnits';

/** Neighbouring units that make one section. */
export interface UnitRun {
  units: SungUnit[];
  type: SectionType;
  fixed: SectionIdentity | undefined;
}

const FIRM_RULES: ReadonlySet<SectionRule | undefined> = new Set([
  'hymn',
  'intro',
  'chorus',
  'chorus-words',
  'bridge',
  'tag',
  'ending',
  'returning-verse',
  'reprise',
] as const);

export function isLocked({ units }: Pick<UnitRun, 'units'>): boolean {
  return units.some(({ fixed, isCopied, rule }) => fixed || isCopied || FIRM_RULES.has(rule));
}

export function unitRunsOf(song: SungSong, stage: 'evidence' | 'decoded'): UnitRun[] {
  const runs: UnitRun[] = [];

  for (const [at, unit] of song.units.entries()) {
    const previous = song.units[at - 1];
    if (previous && joins(previous, unit, song, stage)) runs.at(-1)?.units.push(unit);
    else runs.push({ units: [unit], type: unit.type, fixed: unit.fixed });
  }
  return runs;
}

/**
 * Two units without a fixed label both give ",,", so they compare equal here.
 */
const labelKeyOf = ({ fixed }: SungUnit) => [fixed?.section, fixed?.sectionNumber, fixed?.customLabel].join();

function joins(previous: SungUnit, unit: SungUnit, song: SungSong, stage: 'evidence' | 'decoded'): boolean {
  if (previous.type !== unit.type || labelKeyOf(previous) !== labelKeyOf(unit)) return false;
  // Equal fixed labels join even across a blank or a wall, so this has to come before the checks
  // below.
  if (unit.fixed) return true;
  if (unit.followsBlank || unit.hasLoopWall) return false;
  if (previous.stanza === unit.stanza) return true;
  if (unit.hasKnownWall || !previous.isSlideSized || !unit.isSlideSized) return false;
  if (unit.type === 'verse') return song.hasChorus || song.areStanzasKnown;

  // A unit that only became a bridge by its place has no number to go by.
  const numbersCount = stage === 'evidence' || !song.areStanzasKnown || (previous.block && unit.block);
  // When numbers count, bridge 1 and bridge 2 stay two runs; other types that get here join
  // whatever their numbers.
  return unit.type !== 'bridge' || !numbersCount || previous.sectionNumber === unit.sectionNumber;
}
