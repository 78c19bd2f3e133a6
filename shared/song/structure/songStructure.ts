/*
 * Turns lyric units into evidence of what they repeat, then has the rules write sections into it.
 * Only units with sung lines enter the song shape, so positions in passes, segments and blocks
 * count those alone, while index keeps the place among all units. The shape holds the same objects
 * as the returned list, which is how verdicts reach the caller. The segment rules must run before
 * the late rules, which read their verdicts.
 */
import { hasText } from '../blankEdges';
import type { LyricUnit } from '../lines/classifyLines';
import { lineIdentities } from '../lines/lineIdentities';
import { lineKey } from '../lines/lineKeys';
import { detectChorusUnits, recurringIdsOf } from './chorusUnits';
import { decide, idsOf, type SectionEvidence, type SongShape } from './evidence';
import { applyLateRules } from './lateRules';
import { isMostly, within } from './passes';
import { ruleSegments } from './segmentRules';
import { blocksOf, segmentsOf } from './segments';
import { secondChorusOf, unitRolesOf } from './unitRoles';

/** Reads a song's structure from what it repeats, without a look at its tags. Unsung units get no section. */
export function detectSongStructure(units: readonly LyricUnit[]): SectionEvidence[] {
  const evidence = describeUnits(units);
  const song = shapeOf(evidence.filter(({ ids }) => ids.length > 0));

  // A chorus whose units differ a little each time may yield no equal keys and so no block, yet
  // its recurring lines can still confirm it.
  if (song.blocks.length === 0 && !confirmsChorus(song)) {
    for (const [at, segment] of song.segments.entries()) {
      decide(within(song.units, segment), { rule: 'hymn', section: 'verse', sectionNumber: at + 1 });
    }
  } else {
    ruleSegments(song);
    applyLateRules(song);
  }
  return evidence;
}

function describeUnits(units: readonly LyricUnit[]): SectionEvidence[] {
  const identities = lineIdentities(units);

  return units.map(({ lines }, index) => {
    const ids = identities[index]?.filter(Boolean) ?? [];
    const sungLines = lines.filter((_, at) => identities[index]?.[at]);
    const blank = !lines.some(hasText);

    return {
      index,
      ids,
      key: ids.join('\n'),
      exactKey: sungLines.map(lineKey).join('\n'),
      block: '',
      blank,
      adLib: !blank && ids.length === 0,
    };
  });
}

function shapeOf(units: SectionEvidence[]): SongShape {
  const structure = detectChorusUnits(units.map(({ ids }) => ids));
  const segments = segmentsOf(units.map(({ key }) => key));
  const blocks = blocksOf(segments);
  // Blocks come by frequency, so the first that touches a chorus unit is the most sung of those.
  // If none does, the most frequent block stands in; without blocks there is no chorus block.
  const chorus =
    blocks.find(({ occurrences }) =>
      occurrences.some((pass) => within(structure?.chorusUnit ?? [], pass).includes(true)),
    ) ?? blocks[0];

  return {
    units,
    structure,
    roles: structure ? unitRolesOf(structure) : units.map(() => undefined),
    segments,
    blocks,
    chorus,
    secondChorus: secondChorusOf(chorus?.occurrences ?? structure?.chorusPasses),
  };
}

/** Verses that merely end on the same line make no chorus. */
function confirmsChorus({ units, structure }: SongShape): boolean {
  if (!structure) return false;

  const recurring = recurringIdsOf(units.map(({ ids }) => ids));
  const passes = structure.chorusPasses.map((pass) => idsOf(within(units, pass)));
  const recurs = (id: string) => recurring.has(id);
  // One shared refrain line gives a count of 1 and fails. In a pass of four lines, three recurring
  // ones are a majority (6 > 4) and two are not, since 4 > 4 is false.
  return new Set(passes.flat().filter(recurs)).size >= 2 && isMostly(passes, (ids) => isMostly(ids, recurs));
}
