/*
 * Recognises a SongSelect lyrics download and splits it into title, tagged lyrics and credits. The
 * song number line is the anchor: the footer's end, the author's row and the credits are all found
 * relative to it, and the rows left over become the lyrics. Rows are indexes into one list of
 * lines, so blank lines must stay in until the lyrics are picked.
 */
import { trimEdgeBlanks } from '../song/blankEdges';
import { isOtherHeading, parseHeading } from '../song/headings';
import { buildSectionTag } from '../song/sectionLabels';
import { withoutUndefined } from '../utils/withoutUndefined';
import { parseCcliNumber } from './ccliNumber';

/**
 * Anchored at both ends, so a line with anything after the digits doesn't count as the song
 * number.
 */
export const CCLI_SONG_LINE_RE = /^ccli\s*song\s*(?:(?:#|no\.?|number)\s*)?(?::\s*)?\d+$/i;
/** Matches the label alone, so that what is left of the line is the number. */
export const CCLI_LICENSE_LINE_RE = /^ccli\s*licen[cs]e\s*(?:#|no\.?|number)?\s*:?/i;
export const COPYRIGHT_LINE_RE = /^(?:©|\(c\)\s|copyright\b|(?:(?:words|music):?\s*)?public domain\b)/i;

const SONGSELECT_MARKER_LINE_RE = /for use solely with|songselect|www\.ccli\.com/i;

// What tells a copyright's second line from the authors.
const PUBLISHER =
  /\b(?:music|musik|música|songs?|publish\w*|publ|admin\w*|rights?|records?|press|verlag|editora|ministr\w*|inc|ltd|llc|gmbh)\b|[()\d]/i;
/**
 * A line that ends like this continues on the next, as in "River Stone (Admin. by".
 */
const UNFINISHED_LINE = /(?:[,;&/(|-]|\b(?:and|by|of|the|und))$/i;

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
const isSmallPrint = (line: string) =>
  isLicenseLine(line) || SONGSELECT_MARKER_LINE_RE.test(line) || /^all rights reserved\b/i.test(line);

/** Reads a SongSelect lyrics download; null for any other text. */
export function parseSongSelectText(text: string): SongSelectSong | null {
  // A carriage return with its line feed must count as one break. Split in two, it would put a
  // blank line after each line, and sung words could pass for headings.
  const rawLines = text.split(/\r{0,2}\n|\r/);
  const lines = rawLines.map((line) => line.trim());
  const numberRow = lines.findIndex((line) => CCLI_SONG_LINE_RE.test(line));
  const titleRow = lines.findIndex(Boolean);
  const title = lines[titleRow];

  if (numberRow < 0 || !lines.some((line) => SONGSELECT_MARKER_LINE_RE.test(line))) return null;
  // The title must be followed by a blank line; this also turns away a text that ends after its
  // title.
  if (!title || lines[titleRow + 1] !== '') return null;

  const footerEnd = footerEndBelow(lines, numberRow);
  const credits = lines.slice(numberRow + 1, footerEnd).filter((line) => line && !isSmallPrint(line));
  const isAuthorBelow = credits[0] !== undefined && !COPYRIGHT_LINE_RE.test(credits[0]);
  const authorRow = isAuthorBelow ? -1 : authorRowAbove(lines, numberRow);
  const { author, copyright } = readCredits(credits, lines[authorRow]);

  // Rows from the footer's end onward count as lyrics again, so verses placed below the terms are
  // kept.
  const isLyricRow = (row: number) =>
    row > titleRow + 1 && row !== authorRow && (row < numberRow || row >= footerEnd);
  // Filters the untrimmed lines, so indentation survives, and drops licence lines wherever they
  // stand.
  const lyrics = rawLines.filter((line, row) => isLyricRow(row) && !isLicenseLine(line.trim()));

  // The licence is the first one that parses: with 12345 and then 555001, the template number is
  // skipped.
  return withoutUndefined<SongSelectSong>({
    title,
    lyricText: trimEdgeBlanks(withTaggedHeadings(lyrics)).join('\n'),
    artist: author
      ?.split('|')
      .map((name) => name.trim())
      .filter(Boolean)
      .join(', '),
    ccli: parseCcliNumber(lines[numberRow]),
    copyright,
    churchCcliLicense: lines
      .filter(isLicenseLine)
      .map((line) => parseCcliNumber(line.replace(CCLI_LICENSE_LINE_RE, '')))
      .find(Boolean),
  });
}

/** From the song number to the terms nothing is lyrics; below them, only what plainly belongs to the footer isn't. */
function footerEndBelow(lines: readonly string[], numberRow: number): number {
  // Stays -1 when no marker follows the number; the maximum below then starts the search at the
  // number itself.
  const termsRow = lines.findIndex((line, row) => row > numberRow && SONGSELECT_MARKER_LINE_RE.test(line));
  const end = lines.findIndex(
    (line, row) =>
      row > Math.max(numberRow, termsRow) && line && !isSmallPrint(line) && !COPYRIGHT_LINE_RE.test(line),
  );
  return end < 0 ? lines.length : end;
}

function authorRowAbove(lines: readonly string[], numberRow: number): number {
  // Steps over licence lines only. A blank line directly above them means there is no author here.
  const row = lines.slice(0, numberRow).findLastIndex((line) => !isLicenseLine(line));
  const line = lines[row];
  return line && !COPYRIGHT_LINE_RE.test(line) ? row : -1;
}

/** The authors stand above the song number, or on either side of the copyright, which may run over several lines. */
function readCredits(
  credits: readonly string[],
  authorAbove: string | undefined,
): { author?: string; copyright?: string } {
  const isCopyright = (line: string) => COPYRIGHT_LINE_RE.test(line);
  const first = credits.findIndex(isCopyright);
  if (first < 0) return { author: credits.join(' ') || authorAbove };

  const copyright = credits.slice(credits.findLastIndex(isCopyright));
  const author = credits.slice(0, first).join(' ') || authorAbove;
  const [beforeLast = '', last = ''] = copyright.slice(-2);
  // The last line is split off as the author only if no author is known, another line precedes it,
  // it has no publisher word, digit or bracket, and the line before it is complete.
  if (author || copyright.length === 1 || PUBLISHER.test(last) || UNFINISHED_LINE.test(beforeLast))
    return { author, copyright: copyright.join(' ') };

  return { author: last, copyright: copyright.slice(0, -1).join(' ') };
}

function withTaggedHeadings(lines: readonly string[]): string[] {
  return lines.flatMap((line, row) => {
    // A heading counts only at the start or after a blank line, so a sung "Chorus" in mid-verse
    // stays.
    if (lines[row - 1]?.trim()) return [line];

    const { section, sectionNumber } = parseHeading(line);
    if (section) return [buildSectionTag(section, sectionNumber)];
    return isOtherHeading(line) ? [] : [line];
  });
}
