/*
 * Sorts the recurring blocks other than the chorus by their unit keys, positions and roles, and
 * changes no unit. The ending and the renderings are found first because bridges leave them out;
 * tags come last because they compare with how the bridges close. A block may land in two kinds,
 * such as ending and tag, so the caller settles which one wins.
 */
import type { SongShape } from './evidence';
import { lengthOf, within } from './passes';
import type { Block } from './segments';
import { isInLastThird, type UnitRole } from './unitRoles';

const MAX_ENDING_UNITS = 2;
const NEVER_BRIDGE: readonly (UnitRole | undefined)[] = ['chorus', 'ending', 'pre-chorus'];

export interface BlockKinds {
  ending: Block | undefined;
  /** The chorus's words, sung another way. */
  renderings: Block[];
  /** In the order of the song. */
  bridges: Block[];
  tags: Block[];
}

/** Sorts the recurring blocks other than the chorus. */
export function blockKindsOf(song: SongShape): BlockKinds {
  const { units, roles, blocks, chorus, secondChorus } = song;
  const keysOf = (block: Block) => within(units, block.first).map(({ key }) => key);
  const chorusKeys = chorus ? keysOf(chorus) : [];
  const others = blocks.filter((block) => block !== chorus);

  const ending = others.find(
    ({ occurrences, first }) =>
      occurrences.at(-1)?.end === units.length &&
      isInLastThird(first.start, units.length) &&
      occurrences.length < (chorus?.occurrences.length ?? 0) &&
      lengthOf(first) <= MAX_ENDING_UNITS,
  );

  const lastKey = chorusKeys.at(-1);
  // A chorus that opens and closes on the same unit is ruled out, since a block between two such
  // choruses would pass too. With chorus A B, the X in A B X B stands between two B units and
  // fits.
  const standsInsideChorus = ({ occurrences }: Block) =>
    chorusKeys[0] !== lastKey &&
    occurrences.every(({ start, end }) => units[start - 1]?.key === lastKey && units[end]?.key === lastKey);
  const renderings = others.filter(
    (block) => keysOf(block).every((key) => chorusKeys.includes(key)) || standsInsideChorus(block),
  );

  // Sorted by first start because blocks arrive by frequency, and a bridge's place in this list
  // becomes its number.
  const bridges = others
    .filter((block) => block !== ending && !renderings.includes(block))
    .filter((block) => block.first.start > secondChorus || loopsBetweenChoruses(block, chorus))
    .filter(({ occurrences }) => !occurrences.some(({ start }) => NEVER_BRIDGE.includes(roles[start])))
    .sort((a, b) => a.first.start - b.first.start);

  // These are keys of single units, so only a one-unit block can match them and be a tag.
  const closingKeys = [lastKey, ...bridges.map((bridge) => keysOf(bridge).at(-1))];
  const tags = others.filter(
    (block) =>
      !bridges.includes(block) &&
      closingKeys.includes(block.key) &&
      isInLastThird(block.first.start, units.length),
  );

  return { ending, renderings, bridges, tags };
}

export function isSungBackToBack({ occurrences }: Block): boolean {
  return occurrences.every(({ start }, at) => at === 0 || occurrences[at - 1]?.end === start);
}

/**
 * Catches a bridge sung before the second chorus. With one-unit choruses at 2 and 5 and a block at
 * 3 and 4, the first chorus ends at 3 and the next starts at 5, where the block ends.
 */
function loopsBetweenChoruses(block: Block, chorus: Block | undefined): boolean {
  const choruses = chorus?.occurrences ?? [];

  return (
    isSungBackToBack(block) &&
    choruses.some(({ end }) => end === block.first.start) &&
    choruses.some(({ start }) => start === block.occurrences.at(-1)?.end)
  );
}
