import { cssColorOf, parseColorRgba } from '../../color/color';
import { isRecord } from '../../utils/isRecord';
import type { GradientFill } from '../node';

const LINEAR_ANGLES = new Map<string | undefined, number>([
  ['to-top', 0],
  ['to-top-right', 45],
  ['to-right', 90],
  ['horizontal', 90],
  ['to-bottom-right', 135],
  ['diagonal', 135],
  ['to-bottom-left', 225],
  ['to-left', 270],
  ['to-top-left', 315],
]);

export function linearGradientAngle(direction: string | undefined): number {
  return LINEAR_ANGLES.get(direction) ?? 180;
}

export function radialGradientPosition(direction: string | undefined): string {
  if (direction === 'radial-top') return 'center top';
  return direction === 'radial-bottom' ? 'center bottom' : 'center';
}

function isGradientRecord(value: unknown): value is GradientFill {
  if (!isRecord(value) || !Array.isArray(value.stops) || value.stops.length === 0) return false;
  return value.stops.every(
    (stop) => isRecord(stop) && typeof stop.color === 'string' && typeof stop.position === 'number',
  );
}

/** The gradient that a fill holds: as JSON text or, in older documents, as the record itself. */
export function parseGradientFill(fill: unknown): GradientFill | undefined {
  if (typeof fill !== 'string') return isGradientRecord(fill) ? fill : undefined;
  if (!fill.startsWith('{')) return undefined;

  try {
    return parseGradientFill(JSON.parse(fill));
  } catch {
    return undefined;
  }
}

export function isGradientFill(fill: string | undefined): boolean {
  return parseGradientFill(fill) !== undefined;
}

function gradientCss({ type, direction, stops }: GradientFill): string | undefined {
  const painted = stops.filter(({ color }) => cssColorOf(color)).toSorted((a, b) => a.position - b.position);
  if (painted.length < 2) return painted[0]?.color;

  const colors = painted.map(({ color, position }) => `${color} ${position}%`).join(', ');
  return type === 'radial'
    ? `radial-gradient(ellipse at ${radialGradientPosition(direction)}, ${colors})`
    : `linear-gradient(${linearGradientAngle(direction)}deg, ${colors})`;
}

/** One colour that stands for a gradient fill. */
export function gradientDisplayColor(fill: string | undefined): string | undefined {
  return parseGradientFill(fill)?.stops.find(({ color }) => color !== 'transparent' && cssColorOf(color))
    ?.color;
}

/** As some documents write a gradient. What is left without the colours in it may hold no other function. */
function isCssGradient(fill: unknown): fill is string {
  const [, stops = '('] =
    /^(?:repeating-)?(?:linear|radial|conic)-gradient\((.*)\)$/is.exec(String(fill)) ?? [];
  return !/[()]/.test(stops.replace(/[a-z]+\([^()]*\)/gi, (color) => (cssColorOf(color) ? '' : '(')));
}

/** The CSS background that paints a colour or a gradient. Any other fill is drawn as absent. */
export function fillCss(fill: string | undefined): string | undefined {
  const gradient = parseGradientFill(fill);
  if (gradient) return gradientCss(gradient);
  return isCssGradient(fill) ? fill : cssColorOf(fill);
}

/** Black or white, whichever reads on top of the colour. */
export function contrastColorFor(color: string): string {
  const { r, g, b } = parseColorRgba(color) ?? { r: 255, g: 255, b: 255 };
  return 0.299 * r + 0.587 * g + 0.114 * b > 140 ? '#000000' : '#FFFFFF';
}
