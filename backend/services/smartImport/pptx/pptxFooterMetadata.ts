import { dropPlaceholderAuthor, parseCcliNumber } from '@shared/import/ccliNumber';
import type { ImportedSong } from '@shared/import/importedSong';
import { CCLI_LICENSE_LINE_RE, CCLI_SONG_LINE_RE, COPYRIGHT_LINE_RE } from '@shared/import/songSelectText';
import type { SongDetail } from '@shared/song/songDetails';
import { collapseWhitespace } from '../formats/stripRtf';

export type PptxFooterMeta = Pick<ImportedSong, SongDetail>;

const WRITER_CREDIT = /^(?:words?\s*(?:and|&)?\s*music|written)\s+by\s+(.+)/i;
const SEPARATE_CREDITS = /^words?\s+by\s+(.+?)[\s,;]+(?:(?:and|&)\s+)?music\s+by\s+(.+)/i;

/** Longer than any caption, and short enough for the patterns above to stay quick. */
const MAX_CAPTION_LENGTH = 2000;

/** Whether a line is a credit caption. What it tells is added to `meta`, where the first value found stays. */
export function extractPptxFooterMetadata(line: string, meta: PptxFooterMeta): boolean {
  if (line.length > MAX_CAPTION_LENGTH) return false;

  // Never at dashes: copyright texts and names contain them.
  const recognised = line.split(/[•|]/).filter((segment) => classifySegment(segment.trim(), meta));
  return recognised.length > 0;
}

function classifySegment(segment: string, meta: PptxFooterMeta): boolean {
  if (CCLI_SONG_LINE_RE.test(segment)) {
    meta.ccli ??= parseCcliNumber(segment);
    return true;
  }
  if (CCLI_LICENSE_LINE_RE.test(segment)) return true;

  if (COPYRIGHT_LINE_RE.test(segment)) {
    meta.copyright ??= segment;
    return true;
  }

  const credit = collapseWhitespace(segment);
  const writers = (WRITER_CREDIT.exec(credit) ?? SEPARATE_CREDITS.exec(credit))?.slice(1);
  if (writers) meta.artist ??= dropPlaceholderAuthor([...new Set(writers)].join(', '));
  return writers !== undefined;
}
