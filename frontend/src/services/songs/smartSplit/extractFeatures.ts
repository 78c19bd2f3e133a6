/*
 * Turns the blocks of a song into counts and flags for each line and each pair of neighbouring
 * lines, which the service gets in place of the text. One classifier serves the whole song, so a
 * line that returns in a later block gets the number it had before. Rhymes and shared openings are
 * measured only inside a block, never across its edge.
 */
import { type SplitFeatures, type StanzaFeatures, WIRE_SECTION_TYPES } from '@cloud/songSplitter';
import { lineKey, tokensOf } from '@shared/song/lines/lineKeys';
import { foldLineVariants } from '@shared/song/lines/lineVariants';
import {
  endsOnFunctionWord,
  endsSentence,
  endsSoftly,
  startsInLowerCase,
  startsWithCoordination,
} from '@shared/song/lines/phrasing';
import { scoreRhyme } from '@shared/song/phonetics/rhyme';
import { countSyllables } from '@shared/song/phonetics/syllables';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import type { SongBlock } from './songBlocks';

/** All that the service is told of a song: no word of it can be read from this. */
export function extractFeatures(blocks: readonly SongBlock[], maxLinesPerSlide: number): SplitFeatures {
  const classOf = classifier(blocks.flatMap(({ lines }) => lines));
  return { stanzas: blocks.map((block) => stanzaFeatures(block, classOf)), maxLinesPerSlide };
}

function stanzaFeatures(
  { lines, section, sectionNumber }: SongBlock,
  classOf: (line: string) => number,
): StanzaFeatures {
  // Lines a, b, c give the pairs (a, b) and (b, c), so both pair arrays are one shorter than the
  // lines; a block of one line or none gives empty ones.
  const pairs = lines.slice(1).map((next, index) => [lines[index] ?? '', next] as const);

  return withoutUndefined({
    lines: lines.map((line) => ({
      syllables: countSyllables(line),
      chars: line.trim().length,
      words: tokensOf(line).length,
      endsSentence: endsSentence(line),
      endsSoft: endsSoftly(line),
      endsOnFunctionWord: endsOnFunctionWord(line),
      startsContinuation: startsInLowerCase(line),
      startsCoordination: startsWithCoordination(line),
      classId: classOf(line),
    })),
    rhymeWithNext: pairs.map(([line, next]) => scoreRhyme(line, next).score),
    sharedLeadingWords: pairs.map(([line, next]) => countSharedStart(tokensOf(line), tokensOf(next))),
    section: WIRE_SECTION_TYPES.find((type) => type === section),
    sectionNumber,
  });
}

function countSharedStart(a: readonly string[], b: readonly string[]): number {
  // "holy holy lord" against "holy holy king" first differs at index 2, so the answer is 2. If b
  // is the shorter, its missing word counts as the difference; if a runs out first, nothing
  // differs and its whole length is shared.
  const difference = a.findIndex((word, index) => word !== b[index]);
  return difference < 0 ? a.length : difference;
}

/** Numbers the lines by what they say, in the order in which they first come. One without words is like no other. */
function classifier(lines: readonly string[]): (line: string) => number {
  const folded = foldLineVariants(lines.map(lineKey));
  const ids = new Map<string | symbol, number>();

  return (line) => {
    // A new symbol equals no earlier key, so asking twice about the same wordless line gives two
    // numbers.
    const key = folded.get(lineKey(line)) ?? Symbol('wordless');
    const id = ids.get(key) ?? ids.size;
    ids.set(key, id);
    return id;
  };
}
