import { withoutUndefined } from '../../utils/withoutUndefined';
import { classifyStanzaLines, type LineVerdict } from '../lines/classifyLines';
import { hideKey } from '../lines/lineKeys';
import type { AdLibMark, LyricSlide } from '../song';
import type { LyricBlock } from './lyricBlock';
import { chunkBlockLines, DEFAULT_MAX_LINES, type SlideLines } from './lyricChunking';
import { lyricTextToBlocks } from './lyricText';

/** What a song's slides hold beyond its lyric text. */
export interface LyricMarks {
  hiddenBlockIndexes: ReadonlySet<number>;
  labelUnsureBlockIndexes: ReadonlySet<number>;
  /** The `hideKey` of each line that stays off the screen. */
  hiddenLineKeys: ReadonlySet<string>;
  /** The lines of each slide, by which a stanza keeps its slide breaks. */
  slideLines: readonly SlideLines[];
}

/** Needs the pronouncing dictionary: await `ensurePronunciations` first. */
export function blocksToSlides(
  blocks: readonly LyricBlock[],
  maxLines = DEFAULT_MAX_LINES,
  marks: Partial<LyricMarks> = {},
): LyricSlide[] {
  const verdicts = classifyStanzaLines(blocks);

  const slides = blocks.flatMap((block, at) => {
    const chunks =
      block.kind === 'blank'
        ? [{ start: 0, lines: [] }]
        : chunkBlockLines(block.lines, maxLines, marks.slideLines);

    return chunks.map(({ start, lines }) =>
      withoutUndefined<Omit<LyricSlide, 'id'>>({
        lines,
        section: block.section,
        sectionNumber: block.sectionNumber,
        customLabel: block.customLabel,
        labelUnsure: marks.labelUnsureBlockIndexes?.has(at) || undefined,
        hidden: marks.hiddenBlockIndexes?.has(at) || undefined,
        adLibs: adLibMarksOf(lines, verdicts[at]?.slice(start) ?? [], marks.hiddenLineKeys),
      }),
    );
  });
  return slides.map((slide, index) => ({ id: `slide-${index}`, ...slide }));
}

/** Cuts tagged lyric text into slides as the lyric editor does. */
export function chunkBlockIntoSlides(text: string): LyricSlide[] {
  return blocksToSlides(lyricTextToBlocks(text));
}

function adLibMarksOf(
  lines: readonly string[],
  verdicts: readonly LineVerdict[],
  hiddenLineKeys: ReadonlySet<string> | undefined,
): AdLibMark[] | undefined {
  const marks = lines.flatMap((text, line) => {
    const hidden = hiddenLineKeys?.has(hideKey(text)) ?? false;
    const group = verdicts[line]?.group ?? (hidden ? 'manual' : undefined);
    return group ? [{ line, group, hidden }] : [];
  });
  return marks.length > 0 ? marks : undefined;
}
