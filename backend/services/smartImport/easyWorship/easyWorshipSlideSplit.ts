import { extractPlainText, isRtf, splitIntoLines } from '../formats/stripRtf';
import { carryLabelsForward, type LabelledSlide, splitStanzas } from '../rules/labelledSlides';

const SLIDE_MARKER = '\\sdslidemarker';
const HIDDEN_LABEL = '\\sdparawysiwghidden';
const INNERMOST_GROUP = /\{[^{}]*\}/g;

const SECTION_LABEL_LINE =
  /^(verse|chorus|pre[-\s]*chorus|bridge|tag|intro|outro|ending|end|refrain|vamp|interlude|misc)(\s+\d+[a-z]?)?$/i;

// Noncharacters, which no lyric holds.
const CUT_MARK = '\ufffe';
const LABEL_MARK = '\uffff';

/** A song's slides are closed by marker paragraphs or, in most songs, parted by empty ones. */
export function splitEasyWorshipRtf(rtf: string): LabelledSlide[] {
  if (rtf.includes(SLIDE_MARKER)) return splitBySlideMarker(rtf);
  return splitStanzas(extractPlainText(rtf), (line) => (SECTION_LABEL_LINE.test(line) ? line : undefined));
}

/** The markers are swapped for marks and the text is cut afterwards: only the whole document knows its code page. */
function splitBySlideMarker(rtf: string): LabelledSlide[] {
  const marked = rtf.replace(INNERMOST_GROUP, (group) => {
    if (group.includes(SLIDE_MARKER)) return `{${CUT_MARK}}`;
    return group.includes(HIDDEN_LABEL) ? `{${LABEL_MARK}${group}${LABEL_MARK}}` : group;
  });

  const pieces = extractPlainText(isRtf(marked) ? marked : `{\\rtf1 ${marked}}`).split(CUT_MARK);
  return carryLabelsForward(
    pieces.map((piece) => {
      const parts = piece.split(LABEL_MARK);
      const labels = parts.filter((_, index) => index % 2 === 1).map((label) => label.trim());
      const lyrics = parts.filter((_, index) => index % 2 === 0).join('\n');
      return { label: labels.find(Boolean) ?? '', lines: splitIntoLines(lyrics) };
    }),
  );
}
