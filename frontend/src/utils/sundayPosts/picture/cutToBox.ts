import { SMALLEST_FONT_SIZE } from '@shared/presets/node';
import type { Face } from './postPicture';
import { setLines } from './setLines';

const words = new Intl.Segmenter('en', { granularity: 'word' });

/** Has a text that shrinks to fit its box end at a word, with "…", where even the smallest letters have no room. */
export function cutToBox(text: string, face: Face, box: { width: number; height: number }): string {
  const room = Math.floor(box.height / (SMALLEST_FONT_SIZE * face.lineHeight));
  const fits = (shown: string) => setLines(shown, SMALLEST_FONT_SIZE, () => face, box.width).lines <= room;
  if (fits(text)) return text;

  const wordEnds = Array.from(words.segment(text))
    .filter(({ isWordLike }) => isWordLike)
    .map(({ segment, index }) => index + segment.length);
  const cutAfter = (count: number) => `${text.slice(0, wordEnds[count - 1] ?? 0)}…`;

  let [least, most] = [0, wordEnds.length];
  while (least < most) {
    const middle = Math.ceil((least + most) / 2);
    if (fits(cutAfter(middle))) least = middle;
    else most = middle - 1;
  }
  return cutAfter(least);
}
