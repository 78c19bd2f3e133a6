/*
 * Sets the numbered points as one block of text and shrinks the letters a pixel at a time until
 * the block fits its share of the safe height. Each size is laid out anew, since smaller letters
 * also break into different lines.
 */
import { glueWords } from './glueWords';
import { averageLetterPx, MEASURE_SLACK, textBoxHeight } from './letters';
import { type PostSizeId, safeAreaFor, sideColumnWidth } from './postPicture';
import { numberedPoints, wordsFaceFor } from './postWords';
import { LINE_END, setLines } from './setLines';
import type { WordsGeometry } from './wordsGeometry';

export interface PointsBlock {
  text: string;
  width: number;
  height: number;
  fontPx: number;
}

const POINTS_PX: Record<PostSizeId, number> = { square: 44, tall: 46, story: 56 };
const MIN_POINTS_PX = 36;
const LARGEST_SHARE = 0.4;

/** The points under the words, as large as their share of the picture allows. */
export function layoutPoints({ points, size, side, look, font }: WordsGeometry): PointsBlock | null {
  // Null for missing or empty points, so that no room is kept for them.
  if (!points?.length) return null;

  const face = wordsFaceFor(look, font);
  const safe = safeAreaFor(size);
  // With a side, the points are set in the narrower side column.
  const column = side ? sideColumnWidth(size) : safe.width;
  const tallest = Math.floor(LARGEST_SHARE * safe.height);

  const blockAt = (fontPx: number): PointsBlock => {
    const glue = {
      groupLetterPx: averageLetterPx(fontPx, face) * MEASURE_SLACK,
      maxGroupPx: column,
      keepTitle: false,
    };
    const glued = glueWords(numberedPoints(points), glue, null);
    const { text, width, lines } = setLines(glued, fontPx, () => face, column);
    return {
      text: text.replaceAll(LINE_END, '\n'),
      width,
      height: textBoxHeight(fontPx, face.lineHeight, lines),
      fontPx,
    };
  };

  let block = blockAt(POINTS_PX[size]);
  // Ends at 36 px even if the block is still too tall, and the reported height is then limited to
  // the share.
  while (block.fontPx > MIN_POINTS_PX && block.height > tallest) block = blockAt(block.fontPx - 1);
  return { ...block, height: Math.min(block.height, tallest) };
}
