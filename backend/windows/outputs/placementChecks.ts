import type { ShellDisplays } from '@shell/displays';
import type { Rectangle, ShellWindow, WindowOptions } from '@shell/windows';

/** From the window's own options, so that windows opened together cannot take each other's display. */
function targetBoundsOf({ x, y, width, height }: WindowOptions): Rectangle | null {
  if (x === undefined || y === undefined || width === undefined || height === undefined) return null;
  return { x, y, width, height };
}

/**
 * The display that an output window was opened for: the one that its address names, since the displays may have moved by
 * now, else the one at its place. Null when there is none, and undefined for a window without a place.
 */
export function homeDisplayOf(
  url: string,
  options: WindowOptions,
  displays: ShellDisplays,
): number | null | undefined {
  const [, named] = /#display=(-?\d+)$/.exec(url) ?? [];
  if (named) return Number(named);

  const target = targetBoundsOf(options);
  if (!target) return undefined;
  return isOnAnyDisplay(target, displays.getAllDisplays()) ? displays.getDisplayMatching(target).id : null;
}

export function isOnAnyDisplay(area: Rectangle, displays: readonly { bounds: Rectangle }[]): boolean {
  return displays.some(
    ({ bounds: { x, y, width, height } }) =>
      area.x < x + width && x < area.x + area.width && area.y < y + height && y < area.y + area.height,
  );
}

/** Twice, because Windows rescales a window that moves between displays of different density. */
export function moveAcrossDisplays(window: ShellWindow, bounds: Rectangle): void {
  window.setBounds(bounds);
  window.setBounds(bounds);
}
