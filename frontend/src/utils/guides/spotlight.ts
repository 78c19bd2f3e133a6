/**
 * Works out the rounded clear area around a target and then draws it as a path. The radius limit
 * set in the first step keeps the straight runs of the second from turning negative.
 */
const PADDING = 8;

interface SpotlightHole {
  left: number;
  top: number;
  width: number;
  height: number;
  radius: number;
}

/** What stays clear around a target, inside the window. */
export function spotlightHole(
  target: Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>,
  targetRadius: number,
  window: { width: number; height: number },
): SpotlightHole {
  const left = Math.max(0, target.left - PADDING);
  const top = Math.max(0, target.top - PADDING);
  // Measured from the clamped left edge: a target from 4 to 40 gives a hole from 0 to 48. A target
  // wholly outside gives 0, not a negative width.
  const width = Math.max(0, Math.min(window.width, target.right + PADDING) - left);
  const height = Math.max(0, Math.min(window.height, target.bottom + PADDING) - top);

  return { left, top, width, height, radius: Math.min(targetRadius + PADDING, width / 2, height / 2) };
}

/** The hole's outline as an SVG path, from its top left corner. */
export function outlineOf({ left, top, width, height, radius: r }: SpotlightHole): string {
  const corner = (x: number, y: number) => `a${r} ${r} 0 0 1 ${x} ${y}`;

  // Runs clockwise from below the top left corner; `z` draws the left side.
  return [
    `M${left} ${top + r}`,
    corner(r, -r),
    `h${width - 2 * r}`,
    corner(r, r),
    `v${height - 2 * r}`,
    corner(-r, r),
    `h${2 * r - width}`,
    corner(-r, -r),
    'z',
  ].join('');
}
