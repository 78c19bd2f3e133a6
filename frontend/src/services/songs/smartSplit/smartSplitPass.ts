import type { SlidePosition, SplitFeatures } from '@cloud/songSplitter';
import { detectSections } from '@shared/song/labelling/detectSections';
import { classifyStanzaLines, type LineVerdict } from '@shared/song/lines/classifyLines';
import type { AdLibMark, LyricSlide } from '@shared/song/song';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { extractFeatures } from './extractFeatures';
import { type SongBlock, startsOf } from './songBlocks';

/** Asks the service where the slides of a song begin and end. Rejects when it has no answer. */
export type SplitCall = (features: SplitFeatures) => Promise<SlidePosition[]>;

/** What is known of each line, counted from the start of the song. */
export interface SongFacts {
  cap: number;
  stanzaOfLine: readonly number[];
  customLabels: readonly (string | undefined)[];
}

/** One question to the service, whose answer becomes slides. Their sections are named here, from the words. */
export async function smartSplitPass(
  blocks: readonly SongBlock[],
  call: SplitCall,
  facts: SongFacts,
): Promise<LyricSlide[]> {
  const positions = await call(extractFeatures(blocks, facts.cap));
  const verdicts = classifyStanzaLines(blocks);
  const starts = startsOf(blocks);

  const slides = positions.map(({ stanza, lineStart, lineEnd, blank }, index): LyricSlide => {
    const lines = blank ? [] : (blocks[stanza]?.lines.slice(lineStart, lineEnd) ?? []);
    const adLibs = adLibMarksOf(verdicts[stanza]?.slice(lineStart, lineEnd) ?? []);
    return { id: `slide-${index}`, lines, ...(adLibs.length > 0 && { adLibs }) };
  });

  const firstLines = positions.map(({ stanza, lineStart }) => (starts[stanza] ?? 0) + lineStart);
  const fixed = slides.map(({ lines }, index) => {
    const customLabel = lines.length > 0 ? facts.customLabels[firstLines[index] ?? 0] : undefined;
    return customLabel ? { customLabel } : undefined;
  });
  const sections = detectSections(slides, {
    fixed,
    stanzaOf: namingStanzas(positions, firstLines, facts),
    walls: wallsOf(positions),
    cap: facts.cap,
  });

  return slides.map((slide, index) => {
    const { section, sectionNumber, decidedBy } = sections[index] ?? {};
    if (slide.lines.length === 0) return slide;
    if (fixed[index]) return { ...slide, ...fixed[index] };

    const isUnsure = decidedBy === 'prior' || decidedBy === 'count';
    return withoutUndefined({ ...slide, section, sectionNumber, labelUnsure: isUnsure || undefined });
  });
}

function adLibMarksOf(verdicts: readonly LineVerdict[]): AdLibMark[] {
  return verdicts.flatMap(({ cls, group }, line) =>
    cls !== 'lyric' && group ? [{ line, group, hidden: false }] : [],
  );
}

/** Slides of one stanza share their section, unless the service tells parts of it apart. A blank one stands alone. */
function namingStanzas(
  positions: readonly SlidePosition[],
  firstLines: readonly number[],
  { stanzaOfLine }: SongFacts,
): number[] {
  const keys = positions.map(({ blank, mapSection }, index) =>
    blank ? `blank ${index}` : `${stanzaOfLine[firstLines[index] ?? 0]} ${mapSection}`,
  );
  const distinct = [...new Set(keys)];
  return keys.map((key) => distinct.indexOf(key));
}

/** Where the service saw a chorus begin or end. */
function wallsOf(positions: readonly SlidePosition[]): boolean[] {
  let before: SlidePosition | undefined;
  return positions.map((position) => {
    if (position.blank) return false;

    const isWall = before !== undefined && (before.section === 'chorus') !== (position.section === 'chorus');
    before = position;
    return isWall;
  });
}
