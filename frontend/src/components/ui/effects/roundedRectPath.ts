/**
 * Builds SVG path text for rounded rectangles, along with the rounding and radius limit that other
 * effects share.
 */
export const toTwoDecimals = (value: number) => Math.round(value * 100) / 100;

/**
 * A radius of 30 on 100 by 20 becomes 10, and a negative one becomes 0.
 */
export const clampRadius = (width: number, height: number, radius: number) =>
  Math.max(0, Math.min(radius, width / 2, height / 2));

/** A closed rounded rectangle, clockwise from its top edge, as path text. */
export function roundedRectPath(
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
  { start = 'top-middle', exact = false }: { start?: 'top-middle' | 'top-left'; exact?: boolean } = {},
): string {
  const r = clampRadius(width, height, radius);
  const right = x + width;
  const bottom = y + height;

  // Exact mode changes the text as well as the precision: numbers stay unrounded and pairs are
  // joined by a comma.
  const number = (value: number) => (exact ? value : toTwoDecimals(value));
  const point = (pointX: number, pointY: number) => `${number(pointX)}${exact ? ',' : ' '}${number(pointY)}`;
  const arcTo = (pointX: number, pointY: number) => `A ${point(r, r)} 0 0 1 ${point(pointX, pointY)}`;

  // Only the first point depends on `start`. From the middle, `Z` draws the remaining half of the
  // top edge; from the left, it has nothing left to draw.
  return [
    `M ${point(start === 'top-left' ? x + r : x + width / 2, y)}`,
    `H ${number(right - r)} ${arcTo(right, y + r)}`,
    `V ${number(bottom - r)} ${arcTo(right - r, bottom)}`,
    `H ${number(x + r)} ${arcTo(x, bottom - r)}`,
    `V ${number(y + r)} ${arcTo(x + r, y)}`,
    'Z',
  ].join(' ');
}
