import { detectSections } from '@shared/song/labelling/detectSections';
import { sectionKeyOf } from '@shared/song/lyricSlides';
import type { SectionIdentity } from '@shared/song/text/lyricBlock';

/** One stanza of a song, or one slide that is to be. Without lines it is a blank slide. */
export interface SongBlock extends SectionIdentity {
  lines: readonly string[];
}

interface PairingRules {
  /** The most lines of one slide. */
  cap: number;
  /** Lines, counted from the start of the song, before which its author wants a break. */
  protectedStarts?: ReadonlySet<number>;
  /** The section of each line, where that is known. */
  lineLabels?: readonly (string | undefined)[];
}

/** A single line reads as an accident. */
const isShort = ({ lines }: SongBlock) => lines.length === 1;

/** The position of each block's first line in the song. */
export function startsOf(blocks: readonly SongBlock[]): number[] {
  let start = 0;
  return blocks.map(({ lines }) => {
    start += lines.length;
    return start - lines.length;
  });
}

/**
 * Joins short blocks with a neighbour of the same section where both fit on one slide. Answers the positions of the
 * blocks that belong together.
 */
export function pairShortBlocks(blocks: readonly SongBlock[], rules: PairingRules): number[][] {
  const { cap, protectedStarts, lineLabels = [] } = rules;
  if (!blocks.some(isShort)) return blocks.map((_, index) => [index]);

  const starts = startsOf(blocks);
  const detected = detectSections(blocks, { cap });
  const labels = blocks.map((_, index) => {
    const known = lineLabels[starts[index] ?? 0];
    return known ?? sectionKeyOf({ id: '', lines: [], ...detected[index] });
  });
  const groups: number[][] = [];

  function fitsOnto(group: readonly number[] | undefined, index: number): group is number[] {
    const last = group?.at(-1);
    if (!group || last === undefined) return false;

    const all = [...group, index].map((member) => blocks[member]?.lines.length ?? 0);
    return (
      all.every((length) => length > 0) &&
      all.reduce((sum, length) => sum + length, 0) <= cap &&
      labels[last] !== undefined &&
      labels[last] === labels[index] &&
      !protectedStarts?.has(starts[index] ?? 0)
    );
  }

  for (const [index, block] of blocks.entries()) {
    const before = groups.at(-1);
    const lead = before && blocks[before.at(-1) ?? 0];
    const isWanted =
      (lead && isShort(lead) && before.length === 1) || (isShort(block) && !hasPartnerAhead(index));

    if (isWanted && fitsOnto(before, index)) before.push(index);
    else groups.push([index]);
  }
  return groups;

  /** A short block rather joins the one that follows it. */
  function hasPartnerAhead(index: number): boolean {
    return index + 1 < blocks.length && fitsOnto([index], index + 1);
  }
}

export function joinBlocks(blocks: readonly SongBlock[], groups: readonly number[][]): SongBlock[] {
  return groups.map((group) => {
    const members = group.flatMap((index) => blocks[index] ?? []);
    return { ...members[0], lines: members.flatMap(({ lines }) => lines) };
  });
}
