import type { CanvasSize } from '@shared/presets/canvas';
import type { Box, Point } from '@shared/presets/node';

/** In screen pixels. */
export const SNAP_THRESHOLD_PX = 5;

const SAFE_ZONE_INSET = 0.05;
const ROTATION_STEP = 15;
const ROTATION_TOLERANCE = 5;

/** The positions of vertical lines (`x`) and of horizontal lines (`y`), in canvas pixels. */
export type Lines = Record<'x' | 'y', readonly number[]>;

export const NO_LINES: Lines = { x: [], y: [] };

export function safeZoneRect({ width, height }: CanvasSize): Box {
  return {
    x: Math.round(width * SAFE_ZONE_INSET),
    y: Math.round(height * SAFE_ZONE_INSET),
    width: Math.round(width * (1 - 2 * SAFE_ZONE_INSET)),
    height: Math.round(height * (1 - 2 * SAFE_ZONE_INSET)),
  };
}

/** The edges and middles of the boxes. */
export function linesOf(boxes: readonly Box[]): Lines {
  return {
    x: boxes.flatMap(({ x, width }) => [x, x + width / 2, x + width]),
    y: boxes.flatMap(({ y, height }) => [y, y + height / 2, y + height]),
  };
}

/** The movement, changed as little as it takes to lay a moving line on a fixed one within reach. */
export function snapMovement(movement: Point, moving: Lines, fixed: Lines, reach: number): Point {
  const along = (axis: 'x' | 'y') => {
    const pulls = moving[axis]
      .flatMap((line) => fixed[axis].map((target) => target - line - movement[axis]))
      .filter((pull) => Math.abs(pull) <= reach)
      .sort((a, b) => Math.abs(a) - Math.abs(b));
    return movement[axis] + (pulls[0] ?? 0);
  };

  return { x: along('x'), y: along('y') };
}

/** The fixed lines that the box lies on. */
export function touchedLines(box: Box, fixed: Lines): Lines {
  const own = linesOf([box]);
  const along = (axis: 'x' | 'y') =>
    own[axis].flatMap((line) => fixed[axis].find((target) => Math.abs(target - line) <= 0.5) ?? []);

  return { x: [...new Set(along('x'))], y: [...new Set(along('y'))] };
}

/** To a tenth of a degree, from 0 up to 360. */
export function normalizeAngle(degrees: number): number {
  return (((Math.round(degrees * 10) % 3600) + 3600) % 3600) / 10;
}

export function snapAngle(degrees: number): number {
  const nearest = Math.round(degrees / ROTATION_STEP) * ROTATION_STEP;
  return Math.abs(nearest - degrees) <= ROTATION_TOLERANCE ? nearest : degrees;
}
