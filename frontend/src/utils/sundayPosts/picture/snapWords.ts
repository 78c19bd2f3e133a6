import type { Box, Point } from '@shared/presets/node';
import { POST_POSITIONS, POST_SIZES, type PostPosition, WORDS_SIDES, type WordsSide } from './postPicture';
import type { WordsSpot } from './postWords';
import { atSpot } from './wordsFit';
import { oncePerGeometry, type WordsGeometry } from './wordsGeometry';
import { placedWordsBox, restingWordsBox, storedCentre } from './wordsPlace';

/** A line to show over the picture, at a fraction of its width or height. */
export interface WordsGuide {
  line: 'vertical' | 'horizontal';
  at: number;
}

export interface WordsSnap {
  /** The middle of the words, to be stored. */
  at: Point;
  guides: WordsGuide[];
  /** Given when the words landed on one of the nine spots. */
  spot: WordsSpot | null;
}

interface SideGuide {
  /** Null for the middle of the picture, where words that begin at the left have no spot. */
  side: WordsSide | null;
  geometry: WordsGeometry;
  x: number;
}

/** In pixels of the picture. */
const SNAP_DISTANCE = 16;
const SAME_LINE = 0.5;

const centreOf = ({ x, y, width, height }: Box): Point => ({ x: x + width / 2, y: y + height / 2 });

/** The sides at which the words have room. */
export const drawableSides = oncePerGeometry((geometry): WordsSide[] =>
  WORDS_SIDES.filter(
    (side) => side === 'center' || atSpot(geometry, { position: geometry.position, side }).side === side,
  ),
);

const sideGuides = oncePerGeometry((geometry): SideGuide[] => {
  const guides = drawableSides(geometry).map((side): SideGuide => {
    const there = atSpot(geometry, { position: geometry.position, side });
    return { side, geometry: there, x: centreOf(restingWordsBox(there)).x };
  });
  const middle = POST_SIZES[geometry.size].width / 2;
  const hasMiddle = guides.some(({ x }) => Math.abs(x - middle) < SAME_LINE);
  return hasMiddle ? guides : [...guides, { side: null, geometry, x: middle }];
});

const restingHeights = oncePerGeometry((geometry): { position: PostPosition; y: number }[] =>
  POST_POSITIONS.map((position) => ({
    position,
    y: centreOf(restingWordsBox(atSpot(geometry, { position, side: geometry.side }))).y,
  })),
);

function nearest<Guide>(guides: readonly Guide[], distanceOf: (guide: Guide) => number): Guide | undefined {
  return guides
    .filter((guide) => distanceOf(guide) <= SNAP_DISTANCE)
    .toSorted((a, b) => distanceOf(a) - distanceOf(b))[0];
}

/** Where words come to stand that are dragged to a point, in fractions of the picture. */
export function snapWordsAt(geometry: WordsGeometry, at: Point, isMagnetic: boolean): WordsSnap {
  const { width, height } = POST_SIZES[geometry.size];
  const centre = centreOf(placedWordsBox(geometry, at));
  if (!isMagnetic)
    return { at: storedCentre(geometry, placedWordsBox(geometry, at)), guides: [], spot: null };

  const ownSide = geometry.side ?? 'center';
  const isOwn = ({ side }: SideGuide) => side === null || side === ownSide;
  // Words that would change their width at another side are led by the pointer, not by their middle.
  const column = nearest(sideGuides(geometry), (guide) =>
    Math.abs(guide.x - (isOwn(guide) ? centre.x : at.x * width)),
  );

  const there = column?.geometry ?? geometry;
  const y = column && !isOwn(column) ? at.y * height : centre.y;
  const row = nearest(restingHeights(there), (guide) => Math.abs(guide.y - y));

  const box = placedWordsBox(there, { x: (column?.x ?? centre.x) / width, y: (row?.y ?? y) / height });
  return {
    at: storedCentre(geometry, box),
    guides: [
      ...(column ? [{ line: 'vertical', at: column.x / width } as const] : []),
      ...(row ? [{ line: 'horizontal', at: row.y / height } as const] : []),
    ],
    spot: column?.side && row ? { position: row.position, side: column.side } : null,
  };
}
