/*
 * Converts gradients between the JSON text stored as a fill and a simpler form with a start and an
 * end colour. Writing produces stops at 0 and 100, while reading keeps only the outermost stops,
 * so a gradient with more colours loses the middle ones on a round trip. Presets build the simple
 * form from one base colour.
 */
import { colorToHex, parseColorRgba } from '@shared/color/color';
import type { GradientFill } from '@shared/presets/node';
import { parseGradientFill } from '@shared/presets/style/fill';

export const TRANSPARENT = 'transparent';

/** The form in which the colour picker edits a gradient, and in which an SVG's colour map stores one. */
export interface TwoColorGradient {
  /**
   * Anything other than "radial" is written as "linear".
   */
  type: string;
  direction?: string;
  startColor: string;
  endColor: string;
}

export type GradientChannel = 'startColor' | 'endColor';

/**
 * Pairs of the picker's word and the stored one, searched from either side: "horizontal" is saved
 * as "to-right" and read back as "horizontal".
 */
const FILL_DIRECTIONS = [
  ['vertical', 'to-bottom'],
  ['horizontal', 'to-right'],
  ['diagonal', 'to-bottom-right'],
  ['radial', 'radial-center'],
] as const;

/**
 * The first preset uses a function declared further down, which works because function
 * declarations are hoisted; a `const` would throw while the module loads.
 */
export const GRADIENT_PRESETS: readonly { label: string; from(base: string): TwoColorGradient }[] = [
  { label: 'Fade down', from: defaultSvgGradientFill },
  {
    label: 'Fade up',
    from: (base) => ({ type: 'linear', direction: 'vertical', startColor: TRANSPARENT, endColor: base }),
  },
  {
    label: 'Vignette',
    from: (base) => ({ type: 'radial', direction: 'radial', startColor: TRANSPARENT, endColor: base }),
  },
  {
    label: 'Side fade',
    from: (base) => ({ type: 'linear', direction: 'horizontal', startColor: base, endColor: TRANSPARENT }),
  },
];

export function defaultSvgGradientFill(base: string): TwoColorGradient {
  return { type: 'linear', direction: 'vertical', startColor: base, endColor: TRANSPARENT };
}

/** The text that a shape stores as its fill. */
export function gradientValueOf({ type, direction, startColor, endColor }: TwoColorGradient): string {
  const fill: GradientFill = {
    type: type === 'radial' ? 'radial' : 'linear',
    direction: FILL_DIRECTIONS.find(([edited]) => edited === direction)?.[1] ?? direction,
    stops: [
      { color: startColor, position: 0 },
      { color: endColor, position: 100 },
    ],
  };
  return JSON.stringify(fill);
}

function normalizeStopColor(color = TRANSPARENT): string {
  // An alpha of 0.05 becomes "transparent". A colour that cannot be parsed counts as opaque and is
  // kept as written.
  const isNearlyClear = (parseColorRgba(color)?.a ?? 1) < 0.1;
  return isNearlyClear ? TRANSPARENT : (colorToHex(color) ?? color);
}

/** A gradient fill by its two ends. A direction that the picker cannot choose is kept as it is. */
export function svgGradientFillOf(value: string): TwoColorGradient | undefined {
  const fill = parseGradientFill(value);
  if (!fill) return undefined;

  // Stops may be stored in any order, so the ends are found by position, on a sorted copy.
  const stops = fill.stops.toSorted((a, b) => a.position - b.position);
  return {
    type: fill.type ?? 'linear',
    direction: FILL_DIRECTIONS.find(([, stored]) => stored === fill.direction)?.[0] ?? fill.direction,
    startColor: normalizeStopColor(stops[0]?.color),
    endColor: normalizeStopColor(stops.at(-1)?.color),
  };
}

export function solidColorOfGradient({ startColor, endColor }: TwoColorGradient): string {
  return colorToHex(startColor) ?? colorToHex(endColor) ?? '#FFFFFF';
}
