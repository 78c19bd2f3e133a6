import type { CanvasSize } from '@shared/presets/canvas';
import type { Box } from '@shared/presets/node';

// A soft, elliptic shade behind a block of text: full strength as far as the corners of the block, and then fading.

export interface LiftScrim {
  cx: number;
  cy: number;
  rx: number;
  ry: number;
  /** The part of the radius over which it has its full strength. */
  plateau: number;
}

const BISECTIONS = 40;
const FALLOFF_POINTS = 12;
/** The gradient that draws a scrim ends at this percentage, where its ellipse touches the box. */
export const GRADIENT_RADIUS = 70;
const GRID = 64;

export function scrimAround(block: Box, fontPx: number, canvas: CanvasSize): LiftScrim {
  const halfWidth = block.width / 2 + fontPx / 2;
  const halfHeight = block.height / 2 + fontPx / 2;

  // The ellipse goes through the corner of the grown block.
  let low = 0;
  let high = halfWidth + halfHeight;
  for (let step = 0; step < BISECTIONS; step++) {
    const grown = (low + high) / 2;
    const isInside = (halfWidth / (halfWidth + grown)) ** 2 + (halfHeight / (halfHeight + grown)) ** 2 > 1;
    if (isInside) low = grown;
    else high = grown;
  }

  const a = halfWidth + high;
  const b = halfHeight + high;
  const plateau = Math.min(a, b) / (Math.min(a, b) + canvas.width / 2);
  return {
    cx: block.x + block.width / 2,
    cy: block.y + block.height / 2,
    rx: a / plateau,
    ry: b / plateau,
    plateau,
  };
}

/** The strength on the way from the plateau out to the edge, at radii from 0 to 1. */
export function falloffOf({ plateau }: LiftScrim): { radius: number; strength: number }[] {
  return Array.from({ length: FALLOFF_POINTS + 1 }, (_, step) => {
    const way = step / FALLOFF_POINTS;
    const radius = plateau + way * (1 - plateau);
    return {
      radius: Math.round(radius * GRADIENT_RADIUS * 100) / 100 / GRADIENT_RADIUS,
      strength: Math.round(((1 + Math.cos(Math.PI * way)) / 2) * 1000) / 1000,
    };
  });
}

const radiusAt = ({ rx, ry }: LiftScrim, dx: number, dy: number) => Math.hypot(dx / rx, dy / ry);

/** The strength at the corner of an area that is farthest from the middle. */
export function strengthOver(scrim: LiftScrim, area: Box): number {
  const farthest = (from: number, to: number, middle: number) =>
    Math.max(Math.abs(from - middle), Math.abs(to - middle));
  const radius = radiusAt(
    scrim,
    farthest(area.x, area.x + area.width, scrim.cx),
    farthest(area.y, area.y + area.height, scrim.cy),
  );
  if (radius <= scrim.plateau) return 1;

  const falloff = falloffOf(scrim);
  const next = falloff.findIndex((point) => point.radius >= radius);
  const from = falloff[next - 1];
  const to = falloff[next];
  if (!from || !to) return next === 0 ? 1 : 0;
  return from.strength + ((to.strength - from.strength) * (radius - from.radius)) / (to.radius - from.radius);
}

/** A scrim that darkens more than half of the picture is no longer seen as one. */
export function coversTooMuch(scrim: LiftScrim, { width, height }: CanvasSize): boolean {
  let covered = 0;
  for (let row = 0; row < GRID; row++) {
    for (let column = 0; column < GRID; column++) {
      const dx = ((column + 0.5) / GRID) * width - scrim.cx;
      const dy = ((row + 0.5) / GRID) * height - scrim.cy;
      if (radiusAt(scrim, dx, dy) <= scrim.plateau) covered += 1;
    }
  }
  return covered > (GRID * GRID) / 2;
}
