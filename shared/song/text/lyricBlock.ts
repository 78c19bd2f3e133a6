import { hasText } from '../blankEdges';
import { parseSectionLabel, SECTION_TAG_REGEX } from '../sectionLabels';
import type { LyricSlide } from '../song';

/** This many blank lines in lyric text stand for a slide without words. */
export const BLANK_SLIDE_ROWS = 3;

export type SectionIdentity = Pick<LyricSlide, 'section' | 'sectionNumber' | 'customLabel'>;

/** One stanza of lyric text, or one empty slide between stanzas. */
export interface LyricBlock extends SectionIdentity {
  kind: 'stanza' | 'blank';
  /** Without the tag line. A tagged stanza may hold blank lines. */
  lines: string[];
  tagLine: string | null;
  /** The blank lines that a blank block stands for. */
  blankCount: number;
  /** The blank lines before the next stanza; 0 when none was read. */
  gapAfter: number;
}

export function stanzaBlock(tagLine: string | null, lines: readonly string[]): LyricBlock {
  return { kind: 'stanza', lines: [...lines], tagLine, ...sectionOfTag(tagLine), blankCount: 0, gapAfter: 0 };
}

export function blankBlock(blankCount = BLANK_SLIDE_ROWS): LyricBlock {
  return { kind: 'blank', lines: [], tagLine: null, blankCount, gapAfter: 0 };
}

export const isTagLine = (line: string) => SECTION_TAG_REGEX.test(line.trim());

export const blankLines = (count: number) => Array<string>(count).fill('');

export const endsInBlankLine = ({ lines }: LyricBlock) => !hasText(lines.at(-1) ?? '-');

/** Reads the text of one stanza, whose first line may be its tag. */
export function splitBlockText(text: string): LyricBlock {
  const [first = '', ...rest] = text.split('\n');
  return isTagLine(first) ? stanzaBlock(first, rest) : stanzaBlock(null, [first, ...rest]);
}

export function sectionOfTag(tagLine: string | null): SectionIdentity {
  const label = SECTION_TAG_REGEX.exec(tagLine?.trim() ?? '')?.[1]?.trim();
  if (!label) return {};

  const parsed = parseSectionLabel(label);
  return parsed.section ? parsed : { customLabel: label };
}

/** The rows of each empty slide in a run of blank lines; the last takes what is left over. */
export function blankSlideRows(blankLineCount: number): number[] {
  const count = Math.floor(blankLineCount / BLANK_SLIDE_ROWS);
  const remainder = blankLineCount % BLANK_SLIDE_ROWS;
  return Array.from({ length: count }, (_, at) => BLANK_SLIDE_ROWS + (at === count - 1 ? remainder : 0));
}
