import { firstRepetition, lineKey } from '../lines/lineKeys';
import type { LyricBlock } from './lyricBlock';

const ASIDE = /^\s*\(.*\)\s*$/;

/**
 * Verses are told apart by their words and always numbered. Other sections are told apart by the number in
 * their tag, which shows only when the song has more than one of them.
 */
export function withMendedNumbers(blocks: readonly LyricBlock[]): LyricBlock[] {
  const labelled = blocks.filter(({ section, lines }) => section && lines.length > 0);
  const mended = new Map<LyricBlock, LyricBlock>();

  for (const [section, ofType] of Map.groupBy(labelled, (block) => block.section)) {
    const identities = ofType.map((block) =>
      section === 'verse' ? contentKeyOf(block) || block : (block.sectionNumber ?? 1),
    );
    const numbers = numberIdentities(
      identities,
      ofType.map((block) => block.sectionNumber),
    );
    const isNumbered = section === 'verse' || numbers.size > 1;

    for (const [at, block] of ofType.entries()) {
      const { sectionNumber: _, ...plain } = block;
      mended.set(block, isNumbered ? { ...plain, sectionNumber: numbers.get(identities[at]) } : plain);
    }
  }
  return blocks.map((block) => mended.get(block) ?? block);
}

function contentKeyOf({ lines }: LyricBlock): string {
  const keys = lines.filter((line) => !ASIDE.test(line)).map(lineKey);
  return firstRepetition(keys.filter(Boolean)).join('\n');
}

/** Each identity gets the number it was written with while that is free, else the lowest free one. */
function numberIdentities(
  identities: readonly unknown[],
  written: readonly (number | undefined)[],
): Map<unknown, number> {
  const numbers = new Map<unknown, number>();
  const taken = new Set<number>();

  function give(identity: unknown, number: number | undefined) {
    if (!number || numbers.has(identity) || taken.has(number)) return;
    numbers.set(identity, number);
    taken.add(number);
  }

  for (const [at, identity] of identities.entries()) give(identity, written[at]);
  for (const identity of identities) give(identity, lowestFreeNumber(taken));
  return numbers;
}

export function lowestFreeNumber(taken: ReadonlySet<number | undefined>): number {
  let number = 1;
  while (taken.has(number)) number++;
  return number;
}
