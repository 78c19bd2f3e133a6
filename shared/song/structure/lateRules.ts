/*
 * Revises first verdicts in the light of the whole song, writing into the units in place. A
 * returning verse is settled first, so that its lines no longer count as chorus words. Late runs
 * of unique units are then tried as a reprise and, failing that, as a bridge, and units still
 * unique may prove to be chorus fragments. The final tag comes last because it looks for a tail
 * marked as chorus, which the earlier steps may have produced.
 */
import { isSungBackToBack } from './blockKinds';
import { recurringIdsOf } from './chorusUnits';
import { decide, idsOf, type SectionEvidence, type SongShape } from './evidence';
import { isMostly, type Pass, passesWhere, within } from './passes';
import { MAX_CODA_UNITS } from './unitRoles';

const MIN_VERSE_LINES = 3;

/** Second thoughts, which need every unit's first verdict. */
export function applyLateRules(song: SongShape): void {
  ruleReturningVerse(song);

  for (const run of passesWhere(song.units, ({ rule }) => rule === 'unique')) {
    if (run.start > song.secondChorus && !ruleReprise(song, run)) ruleLateBridge(song, run);
  }

  ruleChorusFragments(song);
  ruleFinalTag(song);
}

/** A first verse that is sung again recurs like a chorus or a pre-chorus, and is neither. */
function ruleReturningVerse({ units, blocks, chorus }: SongShape): void {
  const opening = units[0]?.rule === 'intro' ? 1 : 0;
  const block = blocks.find(({ first }) => first.start === opening);
  const { rule, section } = units[opening] ?? {};
  if (!block || !chorus || (rule !== 'fallback-chorus' && section !== 'pre-chorus')) return;

  const own = block.occurrences.flatMap((occurrence) => within(units, occurrence));
  const otherIds = new Set(idsOf(units.filter((unit) => !own.includes(unit))));
  const ids = idsOf(within(units, block.first));
  const lastChorusStart = chorus.occurrences.at(-1)?.start ?? 0;

  // The block must be rarer than the chorus, which also rules out the chorus block itself, and
  // must end before the last chorus begins. A single line shared with a unit outside the block is
  // enough to reject it.
  const isVerse =
    block.occurrences.length < chorus.occurrences.length &&
    block.occurrences.every(({ end }) => end <= lastChorusStart) &&
    !ids.some((id) => otherIds.has(id)) &&
    !isSungBackToBack(block) &&
    ids.length >= MIN_VERSE_LINES;
  if (!isVerse) return;

  decide(own, { rule: 'returning-verse', section: 'verse' });
  for (const unit of own) unit.block = '';
}

/** The song ends on lines that it has sung before, each unit's from one section. */
function ruleReprise({ units }: SongShape, run: Pass): boolean {
  if (run.end < units.length) return false;

  const earlier = units.slice(0, run.start);
  // Gives the earliest unit that holds the first line, provided the other lines first occur in
  // units of the same section and number. A line not sung before has no such unit, so the whole
  // run fails as a reprise.
  function homeOf({ ids }: SectionEvidence) {
    const [home, ...others] = ids.map((id) => earlier.find((unit) => unit.ids.includes(id)));
    const isSameSection = (other?: SectionEvidence) =>
      other?.section === home?.section && other?.sectionNumber === home?.sectionNumber;
    return others.every(isSameSection) ? home : undefined;
  }

  const reprises = within(units, run).map((unit) => ({ unit, home: homeOf(unit) }));
  if (!reprises.every(({ home }) => home)) return false;

  for (const { unit, home } of reprises) {
    decide([unit], { ...home, rule: 'reprise' });
    // The index counts unsung units too, so home is a place in the whole song, unlike the
    // positions in the run.
    unit.home = home?.index;
  }
  return true;
}

function ruleLateBridge({ units }: SongShape, run: Pass): void {
  const own = within(units, run);
  const earlier = units.slice(0, run.start);
  const [before, after] = [earlier.at(-1), units[run.end]];
  const followsBridge = before?.section === 'bridge';
  const precedesChorus = after?.section === 'chorus';

  const opensOnKnownLines = idsOf(own.slice(0, 1)).every((id) => idsOf(earlier).includes(id));
  // A line must stand in two units of the run to be in this set, so a run of one unit cannot
  // become a bridge by its repeats.
  const repeatedIds = recurringIdsOf(own.map(({ ids }) => ids));
  const isBridge =
    (followsBridge && (after?.section === 'bridge' || (precedesChorus && opensOnKnownLines))) ||
    (precedesChorus && isMostly(idsOf(own), (id) => repeatedIds.has(id)));
  if (!isBridge) return;

  const numbers = earlier
    .filter(({ section }) => section === 'bridge')
    .map(({ sectionNumber = 1 }) => sectionNumber);
  // A run right after a bridge continues its number. Otherwise it takes one more than the highest
  // so far, where an unnumbered bridge counts as 1: after one such bridge the new one is 2, and
  // with none it is 1.
  const sectionNumber = followsBridge ? before.sectionNumber : Math.max(0, ...numbers) + 1;
  decide(own, { rule: 'late-bridge', section: 'bridge', sectionNumber });
}

function ruleChorusFragments({ units }: SongShape): void {
  const chorusIds = new Set(idsOf(units.filter(({ section }) => section === 'chorus')));
  const fragments = units.filter(
    ({ rule, ids }) => rule === 'unique' && ids.every((id) => chorusIds.has(id)),
  );
  decide(fragments, { rule: 'fallback-chorus', section: 'chorus' });
}

/** After the last chorus, a few of its lines once more. */
function ruleFinalTag({ units, chorus }: SongShape): void {
  const last = chorus?.occurrences.at(-1);
  if (!last) return;

  const tail = units.slice(last.end);
  const chorusIds = new Set(idsOf(within(units, last)));
  const tailIds = new Set(idsOf(tail));

  // The tail needs fewer distinct lines than the last chorus, so a full repeat stays a chorus. No
  // tag is made when the last two units before the tail are alike. An empty tail passes, and then
  // there is nothing to decide.
  const isTag =
    tail.length <= MAX_CODA_UNITS &&
    tail.every(({ section }) => section === 'chorus') &&
    tailIds.size < chorusIds.size &&
    [...tailIds].every((id) => chorusIds.has(id)) &&
    units[last.end - 1]?.key !== units[last.end - 2]?.key;
  if (isTag) decide(tail, { rule: 'tag', section: 'tag' });
}
