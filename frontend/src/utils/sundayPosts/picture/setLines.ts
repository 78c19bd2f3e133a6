import { UNSPACED, wordSegmenter } from '@shared/utils/unspacedWords';
import { letterPx, MEASURE_SLACK } from './letters';
import type { Face } from './postPicture';

// Breaks a text into lines by the widths of its letters: as few as there is room for, and of those the ones that read
// best. A thought ends with its line where it can, lines are of like length, and no word stands alone.

const PIECE = /[^\s]+(?:\u00A0+[^\s]+)*/g;
const ENDS_A_THOUGHT = /[,.;:!?—–，。；：！？、]["'”’»)」』]*$/;
/** Against the square of how far a line is from the average one. */
const THOUGHT_BONUS = 0.2;
const LONE_WORD_PENALTY = 0.3;

interface Piece {
  start: number;
  end: number;
  width: number;
  /** A space stands before it. */
  isSpaced: boolean;
  isOneWord: boolean;
  endsThought: boolean;
}

/** Ends a line in place of a space. A line break is one that somebody typed. */
export const LINE_END = '\u2028';

export interface SetText {
  /** It is as long as it was. */
  text: string;
  lines: number;
  width: number;
  /** A short word stands on a line of its own, among others. */
  leavesWordAlone: boolean;
}

/** What a width cannot hold at all is infinitely bad. */
interface Setting {
  cost: number;
  width: number;
  /** The first piece of each line. */
  starts: number[];
}

const IMPOSSIBLE: Setting = { cost: Number.POSITIVE_INFINITY, width: 0, starts: [] };

/** What stands between two spaces, word by word where words have none between them. Marks stay with the word before. */
function splitUnspaced(text: string): string[] {
  if (!UNSPACED.test(text)) return [text];

  const words: string[] = [];
  for (const { segment, isWordLike } of wordSegmenter.segment(text)) {
    if (isWordLike || words.length === 0) words.push(segment);
    else words.push(`${words.pop()}${segment}`);
  }
  return words;
}

/** The parts of a text that no line may split. `faceAt` tells in which face the letter at a position is set. */
function piecesOf(text: string, size: number, faceAt: (position: number) => Face): Piece[] {
  return Array.from(text.matchAll(PIECE)).flatMap(({ 0: found, index }) => {
    let position = index;
    return splitUnspaced(found).map((piece) => {
      const start = position;
      let width = 0;
      for (const letter of piece) {
        width += letterPx(letter, size, faceAt(position));
        position += letter.length;
      }
      const [isSpaced, isOneWord] = [start === index, !/\s/.test(piece)];
      return { start, end: position, width, isSpaced, isOneWord, endsThought: ENDS_A_THOUGHT.test(piece) };
    });
  });
}

function setPieces(pieces: readonly Piece[], spacePx: number, fullWidth: number): Setting {
  const widthOf = (from: number, to: number) =>
    pieces
      .slice(from, to)
      .reduce((sum, { width, isSpaced }, index) => sum + width + (index > 0 && isSpaced ? spacePx : 0), 0);

  let lineCount = 1;
  for (let from = 0, to = 1; to <= pieces.length; to++) {
    if (to - from === 1 || widthOf(from, to) <= fullWidth) continue;
    from = to - 1;
    lineCount += 1;
  }
  const average = widthOf(0, pieces.length) / lineCount;

  const costOf = (from: number, to: number, width: number) => {
    if (lineCount === 1) return 0;
    const isLast = to === pieces.length;
    const isLone = to - from === 1 && pieces[from]?.isOneWord;
    const bonus = !isLast && pieces[to - 1]?.endsThought ? THOUGHT_BONUS : 0;
    return ((width - average) / average) ** 2 + (isLone ? LONE_WORD_PENALTY : 0) - bonus;
  };

  // The best way to set the first so many pieces, for one line more in each round.
  let best: Setting[] = [{ cost: 0, width: 0, starts: [] }];
  for (let line = 0; line < lineCount; line++) {
    const next = Array<Setting>(pieces.length + 1).fill(IMPOSSIBLE);
    for (const [from, before] of best.entries()) {
      if (before.cost === Number.POSITIVE_INFINITY) continue;
      for (let to = from + 1; to <= pieces.length; to++) {
        const width = widthOf(from, to);
        if (width > fullWidth && to - from > 1) break;
        const cost = before.cost + costOf(from, to, width);
        if (cost < (next[to]?.cost ?? 0))
          next[to] = { cost, width: Math.max(before.width, width), starts: [...before.starts, from] };
      }
    }
    best = next;
  }
  return best.at(-1) ?? IMPOSSIBLE;
}

export function setLines(
  text: string,
  size: number,
  faceAt: (position: number) => Face,
  fullWidth: number,
): SetText {
  const lineRoom = fullWidth / MEASURE_SLACK;
  const spacePx = letterPx(' ', size, faceAt(text.length));
  const pieces = piecesOf(text, size, faceAt);
  const result: SetText = { text, lines: 0, width: 0, leavesWordAlone: false };
  let offset = 0;

  for (const line of text.split('\n')) {
    const end = offset + line.length;
    const onLine = pieces.filter(({ start }) => start >= offset && start < end);
    offset = end + 1;

    const { starts, width } = setPieces(onLine, spacePx, lineRoom);
    for (const index of starts.slice(1)) {
      // Whoever draws the text ends a line between two letters by itself.
      if (!onLine[index]?.isSpaced) continue;
      const before = onLine[index - 1]?.end ?? 0;
      result.text = `${result.text.slice(0, before)}${LINE_END}${result.text.slice(before + 1)}`;
    }
    result.leavesWordAlone ||= starts.some((first, line) => {
      const piece = onLine[first];
      const isOnlyPiece = (starts[line + 1] ?? onLine.length) - first === 1;
      return starts.length > 1 && isOnlyPiece && piece?.isOneWord && piece.width < lineRoom / 2;
    });
    // A word that is longer than a line is drawn over several.
    const cuts = onLine.map((piece) => Math.max(0, Math.ceil(piece.width / lineRoom) - 1));
    result.lines += cuts.reduce((sum, count) => sum + count, Math.max(1, starts.length));
    result.width = Math.max(result.width, width * MEASURE_SLACK);
  }
  return result;
}
