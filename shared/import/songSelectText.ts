import { trimEdgeBlanks } from '../song/blankEdges';
import { buildSectionTag, parseSectionLabel } from '../song/sectionLabels';
import { withoutUndefined } from '../utils/withoutUndefined';
import { parseCcliNumber } from './ccliNumber';

export const CCLI_SONG_LINE_RE = /^ccli\s*song\s*(?:(?:#|no\.?|number)\s*)?(?::\s*)?\d+$/i;
/** Matches the label alone, so that what is left of the line is the number. */
export const CCLI_LICENSE_LINE_RE = /^ccli\s*licen[cs]e\s*(?:#|no\.?|number)?\s*:?/i;
export const COPYRIGHT_LINE_RE = /^(?:©|\(c\)\s|copyright\b|(?:(?:words|music):?\s*)?public domain\b)/i;

const SONGSELECT_MARKER_LINE_RE = /for use solely with|songselect|www\.ccli\.com/i;
const UNMAPPED_SONGSELECT_LABEL_RE =
  /^(?:interlude|post[- ]?chorus|misc|rap|channel|breakdown|coda|hook|spoken|pre[- ]?bridge)\s*\d*$/i;

export interface SongSelectSong {
  title: string;
  /** The lyrics with a bracket tag for each heading, and without the footer. */
  lyricText: string;
  artist?: string;
  ccli?: string;
  copyright?: string;
  churchCcliLicense?: string;
}

const isLicenseLine = (line: string) => CCLI_LICENSE_LINE_RE.test(line);

/** Reads a SongSelect lyrics download; null for any other text. */
export function parseSongSelectText(text: string): SongSelectSong | null {
  const rawLines = text.split(/\r?\n/);
  const lines = rawLines.map((line) => line.trim());
  const numberRow = lines.findIndex((line) => CCLI_SONG_LINE_RE.test(line));
  const titleRow = lines.findIndex(Boolean);
  const title = lines[titleRow];

  if (numberRow < 0 || !lines.some((line) => SONGSELECT_MARKER_LINE_RE.test(line))) return null;
  if (!title || lines[titleRow + 1] !== '') return null;

  const authorRow = authorRowBelow(lines, numberRow) ?? authorRowAbove(lines, numberRow);
  const footerRow = Math.max(numberRow, authorRow);
  const footer = footerBelow(lines, footerRow);
  const isLyricRow = (row: number) =>
    row > titleRow + 1 && row !== authorRow && (row < numberRow || row > footerRow + footer.length);
  const lyrics = rawLines.filter((line, row) => isLyricRow(row) && !isLicenseLine(line.trim()));

  return withoutUndefined<SongSelectSong>({
    title,
    lyricText: trimEdgeBlanks(withTaggedHeadings(lyrics)).join('\n'),
    artist: lines[authorRow]
      ?.split('|')
      .map((name) => name.trim())
      .join(', '),
    ccli: parseCcliNumber(lines[numberRow]),
    copyright: footer.findLast((line) => COPYRIGHT_LINE_RE.test(line)),
    churchCcliLicense: lines
      .filter(isLicenseLine)
      .map((line) => parseCcliNumber(line.replace(CCLI_LICENSE_LINE_RE, '')))
      .find(Boolean),
  });
}

/** Older downloads put the authors between the song number and the copyright line. */
function authorRowBelow(lines: readonly string[], numberRow: number): number | undefined {
  const [line = '', next = ''] = lines.slice(numberRow + 1);
  return line && !isFooterLine(line) && isFooterLine(next) ? numberRow + 1 : undefined;
}

function authorRowAbove(lines: readonly string[], numberRow: number): number {
  const row = lines.slice(0, numberRow).findLastIndex((line) => !isLicenseLine(line));
  const line = lines[row];
  return line && !COPYRIGHT_LINE_RE.test(line) ? row : -1;
}

function isFooterLine(line: string): boolean {
  return [COPYRIGHT_LINE_RE, SONGSELECT_MARKER_LINE_RE, CCLI_LICENSE_LINE_RE].some((pattern) =>
    pattern.test(line),
  );
}

function footerBelow(lines: readonly string[], row: number): string[] {
  const below = lines.slice(row + 1);
  const end = below.findIndex((line) => line && !isFooterLine(line));
  return end < 0 ? below : below.slice(0, end);
}

function withTaggedHeadings(lines: readonly string[]): string[] {
  return lines.flatMap((line, row) => {
    if (lines[row - 1]?.trim()) return [line];

    const { section, sectionNumber } = parseSectionLabel(line);
    if (section) return [buildSectionTag(section, sectionNumber)];
    return UNMAPPED_SONGSELECT_LABEL_RE.test(line.trim()) ? [] : [line];
  });
}
