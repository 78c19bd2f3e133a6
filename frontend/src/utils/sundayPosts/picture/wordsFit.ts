/*
 * Works out the size, line breaks, alignment and block of a picture's words from a single
 * geometry. The zone gives the room, sizes are tried against it by setting the words anew at each,
 * and the block, the alignment and the verdict on the fit build on the size found. Results are
 * remembered by object identity, so a geometry must not be changed once it is made; other words or
 * another spot need a new object. A side is given to a geometry only after its column has been
 * measured.
 */
import { plainTextOf } from '@shared/presets/emphasis';
import type { TextAlign } from '@shared/presets/node';
import { isRightToLeft } from '@shared/utils/isRightToLeft';
import { glueWords, type PostGlue } from './glueWords';
import { averageLetterPx, lineWidth, MEASURE_SLACK, textBoxHeight } from './letters';
import { layoutPoints } from './pointsBlock';
import { layoutPostBoxes } from './postLayout';
import {
  DEFAULT_LETTERING_LOOK,
  DEFAULT_POSITION,
  LETTERING_LOOKS,
  type PostPosition,
  type WordsSide,
} from './postPicture';
import {
  hasReferenceLine,
  MIN_READABLE_WORDS_PX,
  POST_TYPE_LAYOUT,
  startingWordsPx,
  titleSpanIn,
  wordsFaceFor,
} from './postWords';
import { type SetText, setLines } from './setLines';
import { titleFacesOf } from './titleFaces';
import { oncePerGeometry, type WordsGeometry } from './wordsGeometry';

// How large the words of a picture are, how much room they take and how they are aligned.

const SIDE_MIN_CHARS_PER_LINE = 15;
/** More lines are hard to read unless they begin together. */
const MOST_UNALIGNED_LINES = 3;
const LEAST_WIDTH_IN_SIZES = 3;
/** No picture holds more, and a whole sermon would take seconds to set. */
const MOST_LETTERS = 2000;

type GeometryInput = Pick<WordsGeometry, 'type' | 'size' | 'font' | 'frame' | 'points' | 'boldTitle'> &
  Partial<Pick<WordsGeometry, 'look' | 'textScale' | 'position' | 'churchNameLine' | 'logoCorner'>> & {
    /**
     * Wider than the side of a geometry: 'center' is allowed here, and atSpot turns it into an
     * absent side.
     */
    side?: WordsSide;
    reference?: string;
  };

export const wordsFaceOf = ({ look, font }: WordsGeometry) => wordsFaceFor(look, font);

export const pointsBlockOf = oncePerGeometry(layoutPoints);

/** The room that the words may take. */
export const wordsZone = oncePerGeometry(
  (geometry) =>
    layoutPostBoxes({
      ...geometry,
      churchNameLineHeight: LETTERING_LOOKS[geometry.look].churchName.lineHeight,
      referenceLineHeight: LETTERING_LOOKS[geometry.look].reference.lineHeight,
      label: geometry.frame !== undefined,
      points: pointsBlockOf(geometry),
    }).words,
);

export const titleSpanOf = ({ words, boldTitle }: WordsGeometry) => titleSpanIn(words, boldTitle);

/**
 * Measured at the starting size, not at the one being tried, so the same groups are glued while
 * fittedWordsPx steps down. Without a title span the slice is the whole text, but then there is no
 * title face and keepTitle is false.
 */
const glueOf = oncePerGeometry((geometry): PostGlue => {
  const size = startingWordsPx(geometry);
  const face = wordsFaceOf(geometry);
  const span = titleSpanOf(geometry);
  const title = geometry.words.slice(span?.start, span?.end);
  const titleFace = span && titleFacesOf(face)?.title;
  const maxGroupPx = wordsZone(geometry).width;

  return {
    groupLetterPx: averageLetterPx(size, face) * MEASURE_SLACK,
    maxGroupPx,
    keepTitle: titleFace ? lineWidth(title, size, titleFace) <= maxGroupPx : false,
  };
});

function setWordsAt(geometry: WordsGeometry, size: number): SetText {
  // The infinite width fails the fit at any size, so such a text ends as 'tooMany' without a
  // letter being measured.
  if (geometry.words.length > MOST_LETTERS)
    return {
      text: plainTextOf(geometry.words),
      lines: Number.POSITIVE_INFINITY,
      width: Number.POSITIVE_INFINITY,
      leavesWordAlone: false,
    };

  const span = titleSpanOf(geometry);
  const face = wordsFaceOf(geometry);
  const faces = span && titleFacesOf(face);
  const isInTitle = (position: number) => span !== null && position >= span.start && position < span.end;
  const setWith = (glue: PostGlue) =>
    setLines(
      glueWords(plainTextOf(geometry.words), glue, span),
      size,
      (position) => (faces ? faces[isInTitle(position) ? 'title' : 'others'] : face),
      wordsZone(geometry).width,
    );

  const glue = glueOf(geometry);
  const set = setWith(glue);
  if (!set.leavesWordAlone) return set;

  // Groups as wide as the picture can leave a word between them alone. Shorter ones take it in.
  const looser = setWith({ ...glue, maxGroupPx: glue.maxGroupPx / 2 });
  // The second setting wins only if it leaves no word alone and needs no further line. With 3
  // lines at first and 4 after, the first stays, lone word and all.
  return looser.leavesWordAlone || looser.lines > set.lines ? set : looser;
}

/** The largest size at which the words fit, if they do at any that can be read. */
const fittedWordsPx = oncePerGeometry((geometry): number | null => {
  const zone = wordsZone(geometry);
  const { lineHeight } = wordsFaceOf(geometry);
  const fitsAt = (size: number) => {
    const { width, lines } = setWordsAt(geometry, size);
    return width <= zone.width && textBoxHeight(size, lineHeight, lines) <= zone.height;
  };

  let size = startingWordsPx(geometry);
  if (fitsAt(size)) return size;
  // Tried before the loop, so that words too many for the smallest readable size give null instead
  // of shrinking further. Otherwise the size falls by one pixel at a time: from 60, if 57 is the
  // first to fit, the result is 57.
  if (!fitsAt(MIN_READABLE_WORDS_PX)) return null;
  while (!fitsAt(size)) size -= 1;
  return size;
});

export const wordsPxOf = (geometry: WordsGeometry) => fittedWordsPx(geometry) ?? MIN_READABLE_WORDS_PX;

/** Whether the words keep their size, are smaller to fit, or are too many even so. */
export function howWordsFit(geometry: WordsGeometry): 'well' | 'smaller' | 'tooMany' {
  const fitted = fittedWordsPx(geometry);
  if (fitted === null) return 'tooMany';
  return fitted < startingWordsPx(geometry) ? 'smaller' : 'well';
}

export const setWordsOf = oncePerGeometry((geometry) => setWordsAt(geometry, wordsPxOf(geometry)));

/** The room that the words take. */
export const wordsBlockOf = oncePerGeometry((geometry): { width: number; height: number } => {
  const size = wordsPxOf(geometry);
  const zone = wordsZone(geometry);
  const { width, lines } = setWordsOf(geometry);
  // Very short words still get a block three sizes wide: at size 40, a line of 70 pixels takes
  // 120. The zone caps both measures, also for words that do not fit.
  return {
    width: Math.min(zone.width, Math.max(Math.ceil(width), LEAST_WIDTH_IN_SIZES * size)),
    height: Math.min(zone.height, textBoxHeight(size, wordsFaceOf(geometry).lineHeight, lines)),
  };
});

export const wordsAlignOf = oncePerGeometry((geometry): TextAlign => {
  const beginning = isRightToLeft(geometry.words) ? 'right' : 'left';
  if (geometry.points?.length) return beginning;

  const { align } = POST_TYPE_LAYOUT[geometry.type];
  const usual = geometry.side ?? (align === 'left' ? beginning : align);
  // Beyond three lines even a chosen side gives way: four lines at the right in a left-to-right
  // text are aligned left. The line count comes from the fitted size, so shorter words can change
  // the alignment.
  return setWordsOf(geometry).lines <= MOST_UNALIGNED_LINES ? usual : beginning;
});

function sideColumnHolds(geometry: WordsGeometry): boolean {
  const size = fittedWordsPx(geometry);
  if (size === null) return false;
  // Counts average letters across the zone at the fitted size. A zone of 400 pixels holds 16
  // letters of 25 pixels, which is enough, but only 14 of 27.
  const letters = Math.floor(wordsZone(geometry).width / averageLetterPx(size, wordsFaceOf(geometry)));
  return letters >= SIDE_MIN_CHARS_PER_LINE;
}

/** The same words in another spot. Those that a side column cannot hold stand in the middle. */
export function atSpot(
  { side: _side, ...geometry }: WordsGeometry,
  { position, side }: { position: PostPosition; side?: WordsSide },
): WordsGeometry {
  // The old side was taken off in the parameters, so it cannot linger when the words go back to
  // the middle.
  const centred = { ...geometry, position };
  if (!side || side === 'center') return centred;

  const beside = { ...centred, side };
  return sideColumnHolds(beside) ? beside : centred;
}

/**
 * Line breaks inside the text survive, while other runs of white space, no-break spaces included,
 * become one plain space.
 */
const tidied = (words: string) => words.trim().replace(/[^\S\n]+/g, ' ');

export function withWords(geometry: WordsGeometry, words: string): WordsGeometry {
  // Handing back the same object keeps its remembered measurements when only spacing differs.
  return geometry.words === tidied(words) ? geometry : { ...geometry, words: tidied(words) };
}

export function wordsGeometryOf(input: GeometryInput, words: string): WordsGeometry {
  const { type, size, font, frame, points, boldTitle, position = DEFAULT_POSITION, side } = input;
  const geometry = {
    type,
    size,
    font,
    frame,
    points,
    boldTitle,
    words: tidied(words),
    position,
    look: input.look ?? DEFAULT_LETTERING_LOOK,
    textScale: input.textScale ?? 0,
    churchNameLine: input.churchNameLine ?? false,
    logoCorner: input.logoCorner ?? null,
    referenceLine: hasReferenceLine(type, input.reference),
  };
  // The side is passed on here rather than put in the geometry above, because words too large for
  // a side column must end up without one.
  return atSpot(geometry, { position, side });
}
