import { hasText } from '../blankEdges';
import { hideKey } from '../lines/lineKeys';
import { sectionKeyOf } from '../lyricSlides';
import { buildSectionTag, parseSectionTag } from '../sectionLabels';
import type { LyricSlide } from '../song';
import type { LyricMarks } from './blocksToSlides';
import {
  BLANK_SLIDE_ROWS,
  blankBlock,
  blankLines,
  endsInBlankLine,
  isTagLine,
  type LyricBlock,
  stanzaBlock,
} from './lyricBlock';
import { keepHiddenApart, lyricBlocksToText, lyricTextToBlocks } from './lyricText';

interface SlideGroup {
  block: LyricBlock;
  first: LyricSlide;
}

/** The lyric text of a song's slides, as the editor shows it. */
export function slidesToLyricBlocks(slides: readonly LyricSlide[]): string {
  return textOf(groupSlides(slides.map(withSungBrackets)));
}

/** The marks that the slides carry, placed on the blocks of their lyric text. */
export function marksOfSlides(stored: readonly LyricSlide[]): LyricMarks {
  const slides = stored.map(withSungBrackets);
  const groups = groupSlides(slides);
  const hiddenBlockIndexes = new Set<number>();
  const labelUnsureBlockIndexes = new Set<number>();
  let index = 0;

  for (const [at, { first }] of groups.entries()) {
    // Read back, a group may join the stanza above it or fall into several.
    const end = lyricTextToBlocks(textOf(groups.slice(0, at + 1))).length;
    for (; index < end; index++) {
      if (first.hidden) hiddenBlockIndexes.add(index);
      if (first.labelUnsure) labelUnsureBlockIndexes.add(index);
    }
  }

  const hiddenLines = slides.flatMap(({ lines, adLibs = [] }) =>
    adLibs.filter((mark) => mark.hidden).map((mark) => hideKey(lines[mark.line] ?? '')),
  );
  return {
    hiddenBlockIndexes,
    labelUnsureBlockIndexes,
    hiddenLineKeys: new Set(hiddenLines.filter(Boolean)),
    slideLines: slides.map(({ lines }) => lines),
  };
}

/** A sung "[Repeat]" above the other words would be read as the name of a section, and no longer be sung. */
function withSungBrackets(slide: LyricSlide): LyricSlide {
  const isName = (line: string, at: number) =>
    isTagLine(line) && !parseSectionTag(line) && !hasText(slide.lines[at - 1] ?? '');
  return slide.lines.some(isName)
    ? { ...slide, lines: slide.lines.map((line, at) => (isName(line, at) ? withRoundBrackets(line) : line)) }
    : slide;
}

const withRoundBrackets = (text: string) => text.replaceAll('[', '(').replaceAll(']', ')');

const textOf = (groups: readonly SlideGroup[]) => lyricBlocksToText(groups.map(({ block }) => block));

function groupSlides(slides: readonly LyricSlide[]): SlideGroup[] {
  const groups: SlideGroup[] = [];

  for (const slide of slides) {
    const last = groups.at(-1);
    const isEmpty = slide.lines.length === 0;
    const rows = isEmpty ? blankLines(BLANK_SLIDE_ROWS) : slide.lines;

    if (last?.block.tagLine && continuesSection(last.first, slide)) {
      const needsGap = !isEmpty && !endsInBlankLine(last.block);
      last.block.lines.push(...blankLines(needsGap ? 1 : 0), ...rows);
    } else {
      const tagLine = tagLineOf(slide);
      groups.push({ first: slide, block: isEmpty && !tagLine ? blankBlock() : stanzaBlock(tagLine, rows) });
    }
  }
  return keepHiddenApart(groups, ({ first }) => Boolean(first.hidden));
}

/** A section is hidden as a whole, so a hidden slide and a shown one never share one. */
function continuesSection(first: LyricSlide, slide: LyricSlide): boolean {
  const key = sectionKeyOf(slide);
  if (key === undefined) return slide.lines.length === 0;
  return key === sectionKeyOf(first) && Boolean(first.hidden) === Boolean(slide.hidden);
}

function tagLineOf({ section, sectionNumber, customLabel }: LyricSlide): string | null {
  if (section) return buildSectionTag(section, sectionNumber);

  // A square bracket would end the tag early, and the label would be sung.
  const label = customLabel && withRoundBrackets(customLabel).trim();
  return label ? `[${label}]` : null;
}
