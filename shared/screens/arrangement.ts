import type { DisplayBounds } from './displayInfo';

/** The primary display first, then from left to right. A display's number is its place in this order. */
export function inArrangementOrder<Display extends { bounds: DisplayBounds }>(
  displays: readonly Display[],
  isPrimary: (display: Display) => boolean,
): Display[] {
  return displays.toSorted(
    (a, b) =>
      Number(isPrimary(b)) - Number(isPrimary(a)) || a.bounds.x - b.bounds.x || a.bounds.y - b.bounds.y,
  );
}

export function isSameBounds(a: DisplayBounds | undefined, b: DisplayBounds | undefined): boolean {
  return a?.x === b?.x && a?.y === b?.y && a?.width === b?.width && a?.height === b?.height;
}
