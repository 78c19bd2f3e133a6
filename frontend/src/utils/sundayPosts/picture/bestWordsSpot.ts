/*
 * Weighs a few candidate spots for the words against the brightness map of the photo, and returns
 * one spot with the reason and the scores behind it. A spot already set on the picture is answered
 * at once, and without a usable map the default stands. Otherwise each candidate is laid out,
 * scored from the map cells under its words, and perhaps excluded. A story then takes the first
 * candidate left in list order, while other sizes compare totals, with a margin that favours the
 * default.
 */
import type { Box } from '@shared/presets/node';
import { clamp } from '@shared/utils/clamp';
import { cellsUnder, isUsableMap, type LumaCell, type LumaMap } from './lumaMap';
import { shadeNeededBy } from './planTextLift';
import type { WordsSpotId } from './postPicture';
import { POST_SIZES, type PostSizeId } from './postPicture';
import { type WordsSpot, wordsSpotId, wordsSpotOf } from './postWords';
import { atSpot } from './wordsFit';
import type { WordsGeometry } from './wordsGeometry';
import { restingWordsBox } from './wordsPlace';

// Finds where on a photo the words stand best: on a calm, even part of it, and off what the photo shows.

interface SpotPicture {
  luma?: LumaMap;
  /** Chosen by whoever listed the photo. */
  wordsSpot?: WordsSpotId;
  /**
   * Each id stands for a whole ninth of the picture, not for the box that words at that spot would
   * fill.
   */
  wordsAvoid?: readonly WordsSpotId[];
}

const TERMS = ['legibility', 'calm', 'subject', 'horizon', 'balance', 'prior'] as const;

/**
 * Each term runs from 0 to 1, where 1 is best.
 */
type Terms = Record<(typeof TERMS)[number], number>;

interface SpotScore {
  id: WordsSpotId;
  /**
   * 'avoid' goes before 'busy' when both hold. An excluded spot keeps its score, which the
   * least-avoided fallback needs.
   */
  excluded: 'avoid' | 'busy' | null;
  terms: Terms;
  total: number;
  /** The part of the words that lies over what they should keep off. */
  avoided: number;
}

interface WordsSpotChoice {
  spot: WordsSpot;
  reason:
    | 'checked-in'
    | 'no-map'
    | 'story-band'
    | 'all-excluded'
    | 'least-avoided'
    | 'kept-default'
    | 'scored';
  /**
   * In candidate order, excluded spots included. Empty when the spot was set beforehand or there
   * is no usable map.
   */
  scores: SpotScore[];
}

const DEFAULT_SPOT: WordsSpotId = 'middle';
/** Where two are as good, the first is taken. */
const SPOTS: Record<'story' | 'other', readonly WordsSpotId[]> = {
  story: ['middle', 'top', 'bottom'],
  other: ['middle', 'top', 'bottom', 'left', 'right', 'top-left', 'bottom-left', 'top-right', 'bottom-right'],
};
/**
 * The weights add up to 1, so a total also stays between 0 and 1. NEAR_TIE and STABILITY_MARGIN
 * are measured on that scale.
 */
const SPOT_WEIGHTS: Terms = {
  legibility: 0.3,
  calm: 0.25,
  subject: 0.15,
  horizon: 0.1,
  balance: 0.1,
  prior: 0.1,
};
const MOST_OVERLAP = 0.1;
/**
 * Both the limit for exclusion and the scale of the calm term: calm reaches 0 just where exclusion
 * begins.
 */
const MOST_BUSYNESS = 0.3;
const NEAR_TIE = 0.02;
/** The words leave their usual place only for one that is clearly better. */
const STABILITY_MARGIN = 0.05;
/**
 * In parts of the picture's width or height: a centre this near to the middle counts as being on
 * neither side.
 */
const DEAD_ZONE = 0.05;

const meanOf = (values: readonly number[]) =>
  values.reduce((sum, value) => sum + value, 0) / Math.max(1, values.length);
const areaOf = ({ width, height }: Box) => width * height;
const wholeOf = (size: PostSizeId): Box => ({ x: 0, y: 0, ...POST_SIZES[size] });

/**
 * Boxes that lie apart give a negative width or height. Each is raised to 0 before multiplying, or
 * two negatives would make a false area.
 */
function overlapOf(one: Box, other: Box): number {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x);
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y);
  return Math.max(0, width) * Math.max(0, height);
}

/** The ninth of the picture that a spot names. */
function areaOfSpot(id: WordsSpotId, size: PostSizeId): Box {
  const { position, side } = wordsSpotOf(id);
  const width = POST_SIZES[size].width / 3;
  const height = POST_SIZES[size].height / 3;
  const column = { left: 0, center: 1, right: 2 }[side];
  const row = { top: 0, middle: 1, bottom: 2 }[position];
  return { x: column * width, y: row * height, width, height };
}

/** How restless a part of the photo is: within its cells, and from one to the next. */
function busynessOf(cells: readonly LumaCell[]): number {
  // Cells with means 0.2 and 0.6 and spreads 0.1 and 0.3 have a deviation of 0.2 and half a mean
  // spread of 0.1, which gives 0.3, right at MOST_BUSYNESS.
  const mean = meanOf(cells.map((cell) => cell.mean));
  const deviation = Math.sqrt(meanOf(cells.map((cell) => (cell.mean - mean) ** 2)));
  return meanOf(cells.map(({ spread }) => spread)) / 2 + deviation;
}

/** The height at which the photo changes most, as between land and sky. */
function horizonOf(map: LumaMap, size: PostSizeId): number {
  const rows = Array.from({ length: map.rows }, (_, row) =>
    meanOf(map.mean.slice(row * map.cols, (row + 1) * map.cols)),
  );
  // Entry n compares row n with the row below it, hence the + 1 later. Row means 0.8, 0.8, 0.3,
  // 0.3 change by 0, 0.5, 0, so the horizon is at (1 + 1) / 4, half the height. Equal changes go
  // to the uppermost.
  const changes = rows.slice(1).map((mean, row) => Math.abs(mean - (rows[row] ?? mean)));
  return ((changes.indexOf(Math.max(0, ...changes)) + 1) / map.rows) * POST_SIZES[size].height;
}

/** Words stand well across from what the photo shows. */
function balanceTerm(words: Box, avoided: readonly Box[], size: PostSizeId): number {
  if (avoided.length === 0) return 1;

  const { width, height } = POST_SIZES[size];
  const offsets = (box: Box) => [
    (box.x + box.width / 2) / width - 0.5,
    (box.y + box.height / 2) / height - 0.5,
  ];
  const own = offsets(words);
  const others = avoided.map(offsets);
  return meanOf(
    own.map((offset, axis) => {
      const other = meanOf(others.map((values) => values[axis] ?? 0));
      // Each axis is judged alone. Words left of the middle and a subject right of it, both at
      // middle height, get 1 and 0.5, so 0.75.
      if (Math.abs(offset) < DEAD_ZONE || Math.abs(other) < DEAD_ZONE) return 0.5;
      return Math.sign(offset) === Math.sign(other) ? 0 : 1;
    }),
  );
}

/**
 * Only corner ids have a hyphen. With a weight of 0.1, a corner starts 0.06 behind the middle and
 * an edge 0.03.
 */
function priorOf(id: WordsSpotId): number {
  if (id === DEFAULT_SPOT) return 1;
  return id.includes('-') ? 0.4 : 0.7;
}

function scoreSpot(
  id: WordsSpotId,
  words: Box,
  map: LumaMap,
  size: PostSizeId,
  avoid: readonly Box[],
): SpotScore {
  const canvas = POST_SIZES[size];
  const cells = cellsUnder(map, canvas, words);
  const busyness = busynessOf(cells);
  const overlaps = avoid.map((area) => ({ area, overlap: overlapOf(words, area) }));
  // The overlap is held against both areas, so a small avoided part is not lost under large words.
  // With words of 360,000 square pixels and a ninth of 120,000, anything over 12,000 excludes the
  // spot.
  const isOverAvoided = overlaps.some(
    ({ area, overlap }) => overlap > MOST_OVERLAP * areaOf(words) || overlap > MOST_OVERLAP * areaOf(area),
  );

  const horizon = horizonOf(map, size);
  // The whole picture is the yardstick for the subject term: a spot as busy as the picture gets
  // 0.5, one twice as busy gets 0. A wholly even picture would divide by zero, so 1 stands in.
  const pictureBusyness = busynessOf(cellsUnder(map, canvas, wholeOf(size)));
  const terms: Terms = {
    legibility: 1 - clamp(shadeNeededBy(cells), 0, 1),
    calm: 1 - clamp(busyness / MOST_BUSYNESS, 0, 1),
    subject: clamp(1 - busyness / (2 * pictureBusyness || 1), 0, 1),
    horizon: horizon > words.y && horizon < words.y + words.height ? 0 : 1,
    balance: balanceTerm(words, avoid, size),
    prior: priorOf(id),
  };
  const total = TERMS.reduce((sum, term) => sum + SPOT_WEIGHTS[term] * terms[term], 0);
  return {
    id,
    terms,
    total,
    excluded: isOverAvoided ? 'avoid' : busyness > MOST_BUSYNESS ? 'busy' : null,
    avoided: overlaps.reduce((sum, { overlap }) => sum + overlap, 0) / areaOf(words),
  };
}

export function bestWordsSpot(geometry: WordsGeometry, picture: SpotPicture): WordsSpotChoice {
  const { size } = geometry;
  const { luma, wordsSpot, wordsAvoid = [] } = picture;
  const defaultSpot = wordsSpotOf(DEFAULT_SPOT);

  if (wordsSpot) {
    const { position } = wordsSpotOf(wordsSpot);
    // Only the height of a preset spot is kept, as the side becomes the center. At the top of a
    // story the words move to the middle.
    const isCovered = size === 'story' && position === 'top';
    const spot = { position: isCovered ? 'middle' : position, side: 'center' } as const;
    return { spot, reason: 'checked-in', scores: [] };
  }
  if (!isUsableMap(luma)) return { spot: defaultSpot, reason: 'no-map', scores: [] };

  const avoid = wordsAvoid.map((id) => areaOfSpot(id, size));
  const scores = SPOTS[size === 'story' ? 'story' : 'other'].flatMap((id) => {
    const there = atSpot(geometry, wordsSpotOf(id));
    // A side that cannot hold the words is no place for them.
    const isHeld = wordsSpotId({ position: there.position, side: there.side ?? 'center' }) === id;
    return isHeld ? scoreSpot(id, restingWordsBox(there), luma, size, avoid) : [];
  });
  const choose = (id: WordsSpotId, reason: WordsSpotChoice['reason']) => ({
    spot: wordsSpotOf(id),
    reason,
    scores,
  });

  const left = scores.filter(({ excluded }) => excluded === null);
  const [first] = left;
  if (!first) {
    // Sorts a copy, so the returned scores stay in candidate order. Equal overlaps are settled by
    // the higher total.
    const [leastAvoided] = scores.toSorted((a, b) => a.avoided - b.avoided || b.total - a.total);
    return leastAvoided && avoid.length > 0
      ? choose(leastAvoided.id, 'least-avoided')
      : choose(DEFAULT_SPOT, 'all-excluded');
  }
  if (size === 'story') return choose(first.id, 'story-band');

  const highest = Math.max(...left.map(({ total }) => total));
  // With totals of 0.70 for 'top' and 0.71 for 'left', both pass 0.69 and 'top' wins by standing
  // earlier in the list.
  const best = left.find(({ total }) => total >= highest - NEAR_TIE) ?? first;
  const usual = left.find(({ id }) => id === DEFAULT_SPOT);
  // If the middle has 0.70, a best of 0.74 does not move the words but 0.76 does. A middle that
  // was excluded or could not hold the words has no such protection.
  const isClearlyBetter = !usual || best.total - usual.total >= STABILITY_MARGIN;
  return best !== usual && !isClearlyBetter
    ? choose(DEFAULT_SPOT, 'kept-default')
    : choose(best.id, 'scored');
}
