import letterWidths from './letterWidths.json';
import type { Face } from './postPicture';

// How wide words are, without drawing them: a picture is laid out alike on every computer, before its fonts are there.

/** What must fit gets this much more than its letters add up to. */
export const MEASURE_SLACK = 1.03;
/** The room above and below a text, in parts of its size. */
const TEXT_PADDING = 0.25;
const FIRST_MEASURED = 32;
const UNMEASURED_LETTER = 620;
const SQUARE_LETTER = 1000;
/** Chinese, Japanese and Korean letters, their punctuation, and emoji. */
const SQUARE =
  /^[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Hangul}\p{Emoji_Presentation}\u3000-\u303F\uFF01-\uFF60]$/u;
/** They are drawn over the letter before them, or not at all. */
const WITHOUT_WIDTH = /^[\p{M}\p{Cf}\p{Emoji_Modifier}]$/u;
const FIRST_COMBINING = 0x300;

/** In thousandths of a font's size. */
interface FaceWidths {
  average: number;
  letters: readonly number[];
}

const UNKNOWN_FACE: FaceWidths = { average: 500, letters: [] };
const stored = new Map(Object.entries(letterWidths));
const read = new Map<string, FaceWidths>();

function widthsOf({ fontFamily, fontWeight }: Face): FaceWidths {
  const name = `${fontFamily}|${fontWeight}`;
  const face = stored.get(name);
  if (!face) return UNKNOWN_FACE;

  const widths = read.get(name) ?? { average: face.average, letters: face.letters.split(' ').map(Number) };
  read.set(name, widths);
  return widths;
}

export function averageLetterPx(size: number, face: Face): number {
  return (size * widthsOf(face).average) / 1000 + face.letterSpacing;
}

/** An accent does not change a letter's width. Letters of other alphabets count as wide ones. */
export function letterPx(letter: string, size: number, face: Face): number {
  const isForeign = (letter.codePointAt(0) ?? 0) >= FIRST_COMBINING;
  if (isForeign && WITHOUT_WIDTH.test(letter)) return 0;

  const code = letter.normalize('NFKD').codePointAt(0) ?? 0;
  const measured = widthsOf(face).letters[code - FIRST_MEASURED] ?? UNMEASURED_LETTER;
  const width = isForeign && SQUARE.test(letter) ? SQUARE_LETTER : measured;
  return (size * width) / 1000 + face.letterSpacing;
}

function textPx(text: string, size: number, face: Face): number {
  return Array.from(text).reduce((width, letter) => width + letterPx(letter, size, face), 0);
}

export function textBoxHeight(size: number, lineHeight: number, lines: number): number {
  return Math.ceil(size * lineHeight * lines + TEXT_PADDING * size);
}

/** The room that a line fits into. */
export function lineWidth(text: string | undefined, size: number, face: Face): number {
  return Math.ceil(textPx(text?.trim() ?? '', size, face) * MEASURE_SLACK);
}
