import { toPixelsX, toPixelsY } from '@shared/presets/canvas';
import type { PresetDocument } from '@shared/presets/document';
import {
  catalogWeightsOf,
  LETTERING_LOOKS,
  type LetteringLookId,
  POST_POSITIONS,
  POST_TEXT_ROLE,
  type PostFrame,
  type PostPosition,
  type PostSizeId,
  type PostTextField,
  type PostType,
  WORDS_COLOURS,
  type WordsSide,
  type WordsSpotId,
} from './postPicture';

// Where the words of a picture stand, and how large they begin.

/** Smaller words cannot be read on a phone. */
export const MIN_READABLE_WORDS_PX = 52;

const WORDS_BASE_PX: Record<PostSizeId, number> = { square: 76, tall: 80, story: 100 };
const TEXT_SCALE_STEP = 0.125;
/** The measuring model: the width of a letter and the room above and below a line, in parts of the size. */
const LETTER_WIDTH = 0.6;
const TEXT_PADDING = 0.25;
const READABLE_SHARE = 0.9;
const DEFAULT_LINE_HEIGHT = 1.2;

/** The line above the words. */
export const POST_FRAME_LABELS: Record<PostFrame, string> = {
  message: "Sunday's message",
  verse: "From Sunday's message",
  point: "From Sunday's message",
  quote: 'Said on Sunday',
  close: 'For your week',
};

interface TypeLayout {
  /** How the words are set when they stand in the middle. */
  align: 'left' | 'center';
  hasAccentRule: boolean;
  wordsScale: number;
}

export const POST_TYPE_LAYOUT: Record<PostType, TypeLayout> = {
  verse: { align: 'center', hasAccentRule: true, wordsScale: 1 },
  quote: { align: 'left', hasAccentRule: true, wordsScale: 1 },
  song: { align: 'center', hasAccentRule: false, wordsScale: 1.2 },
  takeaway: { align: 'left', hasAccentRule: false, wordsScale: 0.85 },
  recap: { align: 'center', hasAccentRule: false, wordsScale: 0.85 },
  question: { align: 'left', hasAccentRule: false, wordsScale: 0.85 },
};

export interface WordsSpot {
  position: PostPosition;
  side: WordsSide;
}

export function wordsSpotId({ position, side }: WordsSpot): WordsSpotId {
  if (side === 'center') return position;
  return position === 'middle' ? side : `${position}-${side}`;
}

export function wordsSpotOf(id: WordsSpotId): WordsSpot {
  const position = POST_POSITIONS.find((name) => id.startsWith(name)) ?? 'middle';
  return { position, side: id.endsWith('left') ? 'left' : id.endsWith('right') ? 'right' : 'center' };
}

/** The look's own face, or another family at the weight nearest to it. A tie goes to the heavier weight. */
export function wordsFaceFor(look: LetteringLookId, family?: string) {
  const face = LETTERING_LOOKS[look].words;
  const weights = family ? catalogWeightsOf(family) : [];
  if (!family || family === face.fontFamily || weights.length === 0) return face;

  const distance = (weight: number) => Math.abs(weight - Number(face.fontWeight));
  const [nearest] = weights.toSorted((a, b) => distance(a) - distance(b) || b - a);
  return { ...face, fontFamily: family, fontWeight: String(nearest) };
}

/** Null leaves the colour to the background. */
export function wordsColourHex(id: string): string | null {
  return WORDS_COLOURS.find((colour) => colour.id === id)?.hex ?? null;
}

export function postFieldForRole(role: string): PostTextField | null {
  const fields: readonly PostTextField[] = ['words', 'reference', 'churchName'];
  return fields.find((field) => POST_TEXT_ROLE[field] === role) ?? null;
}

/** The first size that is tried for the words. */
export function startingWordsPx({
  type,
  size,
  textScale,
}: {
  type: PostType;
  size: PostSizeId;
  textScale: number;
}): number {
  const base = Math.round(WORDS_BASE_PX[size] * POST_TYPE_LAYOUT[type].wordsScale);
  return Math.max(
    Math.min(MIN_READABLE_WORDS_PX, base),
    Math.round(base * (1 + TEXT_SCALE_STEP * textScale)),
  );
}

export function hasReferenceLine(type: PostType, reference?: string): boolean {
  return type !== 'song' || reference === undefined || reference.trim() !== '';
}

/** One point stands by itself; more are numbered. */
export function numberedPoints(points: readonly string[]): string {
  return points.length === 1
    ? (points[0] ?? '')
    : points.map((point, index) => `${index + 1}. ${point}`).join('\n\n');
}

/** Where a song's title stands in the words as words of its own, whatever its capitals. */
export function titleSpanIn(words: string, title: string | undefined): { start: number; end: number } | null {
  if (!title?.trim() || words.includes('*') || title.includes('*')) return null;

  const match = new RegExp(`(?<![\\p{L}\\p{N}])${RegExp.escape(title)}(?![\\p{L}\\p{N}])`, 'iu').exec(words);
  return match && { start: match.index, end: match.index + match[0].length };
}

/** How many characters a picture holds before its words are too small to read. */
export function maxReadableWordsChars({
  nodes,
  canvasSize,
}: Pick<PresetDocument, 'nodes' | 'canvasSize'>): number {
  const box = nodes.find((node) => node.type === 'text' && node.role === POST_TEXT_ROLE.words);
  if (!box || !canvasSize) throw new Error('Post template has no main words box');

  const size = MIN_READABLE_WORDS_PX;
  const lineChars = Math.floor(toPixelsX(box.width, canvasSize) / (size * LETTER_WIDTH));
  const room = toPixelsY(box.height, canvasSize) - size * TEXT_PADDING;
  const lines = Math.floor(room / (size * (box.lineHeight ?? DEFAULT_LINE_HEIGHT)));
  return Math.floor(lineChars * lines * READABLE_SHARE);
}
