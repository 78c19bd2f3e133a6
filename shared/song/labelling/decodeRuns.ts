import { mostFrequent } from '../../utils/collections/counting';
import { DisjointSets } from '../../utils/collections/DisjointSets';
import { countSyllables } from '../phonetics/syllables';
import type { SectionType } from '../sections';
import { idsOf } from '../structure/evidence';
import { passesWhere, within } from '../structure/passes';
import { decodeTypes } from './decoder';
import type { SungSong, SungUnit } from './sungUnits';
import { isLocked, type UnitRun, unitRunsOf } from './unitRuns';

type Options = [SectionType, number][];

const UNIQUE_OPTIONS: Options = [
  ['verse', 0.7],
  ['bridge', 0.2],
  ['pre-chorus', 0.05],
  ['ending', 0.05],
];

const ANCHORED_WEIGHT = 0.6;
const ANCHORED_ALTERNATIVES: Partial<Record<SectionType, Options>> = {
  'pre-chorus': [
    ['chorus', 0.25],
    ['verse', 0.15],
  ],
  tag: [
    ['chorus', 0.25],
    ['ending', 0.15],
  ],
  bridge: [
    ['chorus', 0.2],
    ['verse', 0.2],
  ],
  ending: [
    ['tag', 0.2],
    ['verse', 0.2],
  ],
};

/** How far a line may be from those that the song's verses sing to the same notes. */
const SYLLABLE_TOLERANCE = 1;
/** The same in letters, for songs that are labelled without the pronouncing dictionary. */
const LETTER_RATIO = 1.5;

/** Gives each unit the type that makes the likeliest song. */
export function decodeSong(song: SungSong): void {
  const runs = unitRunsOf(song, 'evidence').filter(({ fixed }) => !fixed || fixed.section);
  const verses = runs.filter(({ type }) => type === 'verse');

  const ties = new DisjointSets<string>();
  const blocksOfRuns = runs.map(({ units }) => units.map(({ block }) => block).filter(Boolean));
  for (const [first = '', ...others] of blocksOfRuns) {
    for (const block of others) ties.join(first, block);
  }

  const steps = runs.map((run, at) => {
    const block = run.fixed ? undefined : blocksOfRuns[at]?.[0];
    return {
      options: new Map(optionsOf(run, () => fitsTuneOf(verses, run, song.areStanzasKnown))),
      tie: block && ties.find(block),
    };
  });

  for (const [at, type] of decodeTypes(steps).entries()) {
    for (const unit of runs[at]?.units ?? [])
      Object.assign(unit, { type, isGuess: steps[at]?.options.size !== 1 });
  }
  if (song.areStanzasKnown) fillBridgeGaps(song, runs);
}

function optionsOf(run: UnitRun, fitsVerses: () => boolean): Options {
  if (isLocked(run)) return [[run.type, 1]];

  const recurs = run.units.some(({ block }) => block);
  const options = openOptionsOf(run, fitsVerses).filter(([type]) => !recurs || type !== 'verse');
  return options.length > 0 ? options : [['chorus', 1]];
}

function openOptionsOf(run: UnitRun, fitsVerses: () => boolean): Options {
  const rule = mostFrequent(run.units.map((unit) => unit.rule));
  const alternatives = rule === 'anchor' ? ANCHORED_ALTERNATIVES[run.type] : undefined;

  // The third verse of a hymn with a refrain stands where a bridge would, and only its shape tells them apart.
  const isLateVerse = alternatives && !run.units[0]?.block && fitsVerses();
  if (rule === 'unique' || isLateVerse) return UNIQUE_OPTIONS;
  return alternatives ? [[run.type, ANCHORED_WEIGHT], ...alternatives] : [[run.type, 1]];
}

/** Whether a run could be one more verse: line by line, it is as long as the verses are in that place. */
function fitsTuneOf(verses: readonly UnitRun[], run: UnitRun, countsSyllables: boolean): boolean {
  const lengthsOf = ({ units }: UnitRun) =>
    countsSyllables
      ? units.flatMap(({ lines }) => lines.map(countSyllables))
      : idsOf(units).map((id) => id.length);
  const isClose = (length: number, shortest: number, longest: number) =>
    countsSyllables
      ? length >= shortest - SYLLABLE_TOLERANCE && length <= longest + SYLLABLE_TOLERANCE
      : length * LETTER_RATIO >= shortest && length <= longest * LETTER_RATIO;

  const lengths = lengthsOf(run);
  const tunes = verses.map(lengthsOf).filter((tune) => tune.length === lengths.length);
  const inPlace = (at: number) => tunes.map((tune) => tune[at] ?? 0);

  return (
    tunes.length > 0 &&
    lengths.every((length, at) => isClose(length, Math.min(...inPlace(at)), Math.max(...inPlace(at))))
  );
}

/** New lines between two passes of a bridge are part of it. */
function fillBridgeGaps({ units }: SungSong, runs: readonly UnitRun[]): void {
  const locked = new Set(runs.filter(isLocked).flatMap((run) => run.units));
  const chorusIds = new Set(idsOf([...locked].filter(({ type }) => type === 'chorus')));

  const isOpen = (unit: SungUnit) =>
    !locked.has(unit) &&
    !unit.fixed &&
    !unit.block &&
    unit.type !== 'bridge' &&
    unit.ids.filter((id) => chorusIds.has(id)).length * 2 < unit.ids.length;
  const isSungBridge = (unit?: SungUnit) =>
    unit?.block && unit.type === 'bridge' && unit.section === 'bridge';

  for (const gap of passesWhere(units, isOpen)) {
    const hasBlank = units.slice(gap.start, gap.end + 1).some(({ followsBlank }) => followsBlank);
    if (hasBlank || !isSungBridge(units[gap.start - 1]) || !isSungBridge(units[gap.end])) continue;

    for (const unit of within(units, gap)) unit.type = 'bridge';
  }
}
