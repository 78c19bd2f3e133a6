/*
 * Gives the sung units their first section, going through the segments in song order and writing
 * verdicts into the units in place. Segments sung once become the intro, take their role or count
 * as verses, while recurring ones are judged by their block's kind and then by role. A recurring
 * segment that neither explains falls back to chorus, so no segment is left without a section.
 */
import { type BlockKinds, blockKindsOf } from './blockKinds';
import { decide, idsOf, type SectionEvidence, type SongShape, type Verdict } from './evidence';
import { within } from './passes';
import type { Segment } from './segments';
import type { UnitRole } from './unitRoles';

/** Gives every segment its first verdict. */
export function ruleSegments(song: SongShape): void {
  const kinds = blockKindsOf(song);
  // Keyed by the exact words: units with the same words share a number, and new words take the
  // next one.
  const verseNumbers = new Map<string, number>();

  function nextVerse({ exactKey }: SectionEvidence): Verdict {
    if (!verseNumbers.has(exactKey)) verseNumbers.set(exactKey, verseNumbers.size + 1);
    return { rule: 'unique', section: 'verse', sectionNumber: verseNumbers.get(exactKey) };
  }

  for (const segment of song.segments) {
    const units = within(song.units, segment);
    const roles = new Set(within(song.roles, segment));
    const [role] = roles.size === 1 ? roles : [];

    if (segment.start === 0 && !segment.recurring && opensWithIntro(song)) {
      decide(units, { rule: 'intro', section: 'intro' });
    } else if (segment.recurring && role !== 'tag') {
      ruleRecurringSegment(song, segment, role, kinds);
    } else {
      // A recurring segment with the tag role comes here too, which keeps the closing repeats from
      // being ruled as part of a chorus block.
      for (const unit of units) decide([unit], role ? { rule: 'anchor', section: role } : nextVerse(unit));
    }
  }
}

/** One line, sung over and over, that comes back later and not in the chorus. */
function opensWithIntro({ units, chorus, structure }: SongShape): boolean {
  const [first, ...later] = units;
  const [line = ''] = first?.ids ?? [];
  const chorusUnits = chorus
    ? within(units, chorus.first)
    : units.filter((_, at) => structure?.chorusUnit[at]);

  return (
    new Set(first?.exactKey.split('\n')).size === 1 &&
    idsOf(later).includes(line) &&
    !idsOf(chorusUnits).includes(line)
  );
}

function ruleRecurringSegment(
  song: SongShape,
  segment: Segment,
  role: UnitRole | undefined,
  kinds: BlockKinds,
): void {
  const units = within(song.units, segment);
  // A segment can recur and still have no block. A B C A B D B splits into A B, C, A B, D and B:
  // the unit B occurs three times, but only once as a segment of its own.
  const block = song.blocks.find(({ key }) => key === segment.key);
  for (const unit of units) unit.block = block?.key ?? '';

  const isChorusBlock = block !== undefined && block === song.chorus;
  const verdict = isChorusBlock ? undefined : verdictOfBlock(segment.key, role, kinds);
  if (verdict) decide(units, verdict);
  else ruleChorusOccurrence(units, within(song.roles, segment), isChorusBlock ? 'chorus' : 'fallback-chorus');
}

/**
 * The order of the tests decides when a block fits several kinds, with the ending first. No
 * verdict means that neither kind nor role applies, and the caller then treats the segment as a
 * chorus.
 */
function verdictOfBlock(key: string, role: UnitRole | undefined, kinds: BlockKinds): Verdict | undefined {
  const isThis = (block: { key: string }) => block.key === key;
  const bridgeNumber = kinds.bridges.findIndex(isThis) + 1;

  if (kinds.ending?.key === key) return { rule: 'ending', section: role === 'chorus' ? 'tag' : 'ending' };
  if (role === 'ending') return { rule: 'anchor', section: 'ending' };
  if (bridgeNumber > 0) {
    return {
      rule: 'bridge',
      section: 'bridge',
      sectionNumber: kinds.bridges.length > 1 ? bridgeNumber : undefined,
    };
  }
  if (kinds.tags.some(isThis)) return { rule: 'tag', section: 'tag' };
  if (kinds.renderings.some(isThis)) return { rule: 'chorus-words', section: 'chorus' };
  return role && { rule: 'anchor', section: role };
}

/** A block that is sung as one may still open with the pre-chorus. */
function ruleChorusOccurrence(
  units: SectionEvidence[],
  roles: SongShape['roles'],
  rule: 'chorus' | 'fallback-chorus',
): void {
  // Later verdicts overwrite earlier ones. With the roles pre-chorus, none, chorus, all three
  // units start as chorus, the first two turn to fallback-chorus, and the first ends as
  // pre-chorus.
  decide(units, { rule, section: 'chorus' });
  decide(units.slice(0, Math.max(roles.indexOf('chorus'), 0)), {
    rule: 'fallback-chorus',
    section: 'chorus',
  });

  // When all the units are pre-chorus, findIndex gives -1, the ramp is empty and they stay chorus.
  const ramp = units.slice(
    0,
    Math.max(
      roles.findIndex((role) => role !== 'pre-chorus'),
      0,
    ),
  );
  decide(ramp, { rule: 'anchor', section: 'pre-chorus' });
  // Gives the ramp a block key apart from the chorus; an empty key stays empty.
  for (const unit of ramp) unit.block &&= `${unit.block}\n\nramp`;
}
