/*
 * Turns gradient fills into SVG definitions and places them in a picture's markup. A value is
 * first recognised as a gradient, then written as a definition under an id, and the finished
 * definitions go into the picture together. Shapes can refer to a gradient only by the id that its
 * definition was given, so the caller has to keep that id.
 */
import { isRecord } from '../utils/isRecord';

interface SvgGradientStop {
  color: string;
  position: number;
}

/** A gradient that replaces a colour: either two end colours or a list of stops. */
export type SVGGradientFill = { type: string; direction?: string } & (
  | { startColor: string; endColor: string }
  | { stops: SvgGradientStop[] }
);

type Vector = readonly [x1: number, y1: number, x2: number, y2: number];

const DOWNWARD: Vector = [0, 0, 0, 100];
const DIRECTION_VECTORS = new Map<string | undefined, Vector>([
  ['horizontal', [0, 0, 100, 0]],
  ['diagonal', [0, 0, 100, 100]],
  ['to-top', [0, 100, 0, 0]],
  ['to-right', [0, 0, 100, 0]],
  ['to-left', [100, 0, 0, 0]],
  ['to-bottom-right', [0, 0, 100, 100]],
  ['to-bottom-left', [100, 0, 0, 100]],
  ['to-top-right', [0, 100, 100, 0]],
  ['to-top-left', [100, 100, 0, 0]],
  ['radial-bottom', [0, 100, 0, 0]],
]);

let gradientCount = 0;

/**
 * The counter keeps ids apart when several are made within the same millisecond.
 */
export function generateGradientId(): string {
  gradientCount += 1;
  return `svg-grad-${Date.now()}-${gradientCount}`;
}

export function isSVGGradientFill(value: unknown): value is SVGGradientFill {
  if (!isRecord(value) || !value.type) return false;

  const { startColor, endColor, stops } = value;
  // Two or more stops decide the answer alone. A shorter list is ignored, and the two end colours
  // must then both be set.
  if (Array.isArray(stops) && stops.length >= 2) return stops.every(isRecord);
  return Boolean(startColor && endColor);
}

/** Colour maps arrive in imported designs, so a value must not be able to end its attribute. */
export function escapeMarkup(value: string | number): string {
  return String(value).replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}

function stopsOf(gradient: SVGGradientFill): SvgGradientStop[] {
  if ('stops' in gradient && gradient.stops?.length >= 2) return gradient.stops;
  if (!('startColor' in gradient)) return [];

  return [
    { color: gradient.startColor, position: 0 },
    { color: gradient.endColor, position: 100 },
  ];
}

/** A gradient spans each shape that it paints, or with `spansPicture` the picture as a whole. */
export function createGradientDef(gradient: SVGGradientFill, id: string, spansPicture = false): string {
  // With `userSpaceOnUse`, percentages are measured against the SVG viewport; by default they
  // refer to the bounding box of each painted shape.
  const identity = `id="${id}"${spansPicture ? ' gradientUnits="userSpaceOnUse"' : ''}`;
  const stops = stopsOf(gradient)
    .map(({ color, position }) => {
      const stopColor = color === 'transparent' ? 'rgba(0,0,0,0)' : color;
      return `<stop offset="${escapeMarkup(position)}%" stop-color="${escapeMarkup(stopColor)}"/>`;
    })
    .join('');

  if (gradient.type === 'radial') {
    return `<radialGradient ${identity} cx="50%" cy="50%" r="50%" fx="50%" fy="50%">${stops}</radialGradient>`;
  }

  // An unknown or absent direction runs from top to bottom.
  const [x1, y1, x2, y2] = DIRECTION_VECTORS.get(gradient.direction) ?? DOWNWARD;
  return `<linearGradient ${identity} x1="${x1}%" y1="${y1}%" x2="${x2}%" y2="${y2}%">${stops}</linearGradient>`;
}

export function injectGradientDefs(svg: string, defs: readonly string[]): string {
  if (defs.length === 0) return svg;

  const markup = defs.join('');
  // The replacement is a function because a `$` in replacement text could be read as a pattern.
  // Without an existing `defs` element, one is added right after the opening `svg` tag.
  if (/<defs[\s>][\s\S]*?<\/defs>/i.test(svg)) return svg.replace(/<\/defs>/i, (closing) => markup + closing);
  return svg.replace(/<svg\b[^>]*>/i, (opening) => `${opening}<defs>${markup}</defs>`);
}
