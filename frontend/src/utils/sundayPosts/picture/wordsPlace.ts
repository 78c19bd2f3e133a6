import type { Box, Point } from '@shared/presets/node';
import { clamp } from '@shared/utils/clamp';
import { POST_SIZES } from './postPicture';
import { wordsAlignOf, wordsBlockOf, wordsZone } from './wordsFit';
import { oncePerGeometry, type WordsGeometry } from './wordsGeometry';

// Where the words stand: at rest in one of the nine spots, or where they were dragged to.

const DRAG_MARGIN = 40;

/** Where dragged words may go. */
function dragArea(geometry: WordsGeometry): Box {
  const zone = wordsZone(geometry);
  const isTopTaken = geometry.logoCorner?.startsWith('top') || geometry.size === 'story' || geometry.frame;
  const y = isTopTaken ? zone.y : DRAG_MARGIN;
  return {
    x: DRAG_MARGIN,
    y,
    width: POST_SIZES[geometry.size].width - 2 * DRAG_MARGIN,
    height: zone.y + zone.height - y,
  };
}

/** The box in the spot that the geometry names. */
export const restingWordsBox = oncePerGeometry((geometry): Box => {
  const zone = wordsZone(geometry);
  const { width, height } = wordsBlockOf(geometry);
  const spareWidth = zone.width - width;
  const spareHeight = zone.height - height;
  return {
    x: zone.x + { left: 0, center: Math.round(spareWidth / 2), right: spareWidth }[wordsAlignOf(geometry)],
    y: zone.y + { top: 0, middle: Math.round(spareHeight / 2), bottom: spareHeight }[geometry.position],
    width,
    height,
  };
});

/** The box whose middle is nearest to a point, in fractions of the picture. */
export function placedWordsBox(geometry: WordsGeometry, at: Point): Box {
  const picture = POST_SIZES[geometry.size];
  const area = dragArea(geometry);
  const { width, height } = wordsBlockOf(geometry);
  return {
    x: clamp(at.x * picture.width - width / 2, area.x, area.x + area.width - width),
    y: clamp(at.y * picture.height - height / 2, area.y, area.y + area.height - height),
    width,
    height,
  };
}

const sixDecimals = (value: number) => Math.round(value * 1e6) / 1e6;

/** The middle of a box, as a design stores it. */
export function storedCentre({ size }: Pick<WordsGeometry, 'size'>, box: Box): Point {
  const { width, height } = POST_SIZES[size];
  return {
    x: sixDecimals((box.x + box.width / 2) / width),
    y: sixDecimals((box.y + box.height / 2) / height),
  };
}

export function wordsBoxOf(geometry: WordsGeometry, wordsAt: Point | undefined): Box {
  return wordsAt ? placedWordsBox(geometry, wordsAt) : restingWordsBox(geometry);
}
