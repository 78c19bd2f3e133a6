import type { Rectangle, ShellWindow, WindowOptions } from '@shell/windows';

/** From the window's own options, so that windows opened together cannot take each other's display. */
export function targetBoundsOf({ x, y, width, height }: WindowOptions): Rectangle | null {
  if (x === undefined || y === undefined || width === undefined || height === undefined) return null;
  return { x, y, width, height };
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
