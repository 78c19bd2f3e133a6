import { collapseWhitespace, extractPlainText, isRtf, splitIntoLines } from '../formats/stripRtf';
import { carryLabelsForward, type LabelledSlide, splitStanzas } from '../rules/labelledSlides';

const SECTION_LABEL_LINE =
  /^(verse|chorus|pre[-\s]*chorus|bridge|tag|intro|outro|ending|end|refrain|vamp|interlude|misc)(\s+\d+[a-z]?)?$/i;

// Noncharacters, which no lyric holds.
const CUT_MARK = '\ufffe';
const LABEL_MARK = '\uffff';

const PARAGRAPH_MARKS = new Map([
  ['sdslidemarker', CUT_MARK],
  ['sdparawysiwghidden', LABEL_MARK],
]);

/** A song's slides are closed by marker paragraphs or, in most songs, parted by empty ones. */
export function splitEasyWorshipRtf(rtf: string): LabelledSlide[] {
  const isTornOff = !isRtf(rtf) && rtf.includes('\\sdslidemarker');
  const text = extractPlainText(isTornOff ? `{\\rtf1 ${rtf}}` : rtf, PARAGRAPH_MARKS);
  return text.includes(CUT_MARK) ? splitBySlideMarker(text) : splitByBlankLines(text);
}

function splitBySlideMarker(text: string): LabelledSlide[] {
  return carryLabelsForward(
    outsideMarks(text, CUT_MARK).map((piece) => ({
      label: insideMarks(piece, LABEL_MARK).map(collapseWhitespace).find(Boolean) ?? '',
      lines: splitIntoLines(outsideMarks(piece, LABEL_MARK).join('\n')),
    })),
  );
}

/** A section's name stands in a hidden paragraph, which also opens a stanza, or on a line of its own. */
function splitByBlankLines(text: string): LabelledSlide[] {
  const stanzas = text
    .split(LABEL_MARK)
    .map((part, index) =>
      index % 2 === 0 || part.trim() === '' ? part : `\n\n${LABEL_MARK}${collapseWhitespace(part)}\n`,
    )
    .join('');

  return splitStanzas(stanzas, (line) => {
    if (line.startsWith(LABEL_MARK)) return line.slice(1);
    return SECTION_LABEL_LINE.test(line) ? line : undefined;
  });
}

function outsideMarks(text: string, mark: string): string[] {
  return text.split(mark).filter((_, index) => index % 2 === 0);
}

function insideMarks(text: string, mark: string): string[] {
  return text.split(mark).filter((_, index) => index % 2 === 1);
}
