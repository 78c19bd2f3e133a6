import type { DisplayBounds } from '@shared/screens/displayInfo';

const SHELL_PAGE = './output-shell.html';

/** The window manager may nudge a window a little; only a real displacement is corrected. */
const POSITION_TOLERANCE_PX = 50;

const pageToken = Date.now().toString(36);
let openCount = 0;

/** The main process reads the features to place the window. A repeated name would reuse an old window. */
export function openChildWindow({ x, y, width, height }: DisplayBounds, fingerprint: string): Window | null {
  const name = `output-${fingerprint || 'display'}-${pageToken}-${++openCount}`;
  const features = Object.entries({ width, height, left: x, top: y }).map(
    ([feature, pixels]) => `${feature}=${Math.round(pixels)}`,
  );
  if (fingerprint) features.push(`fingerprint=${fingerprint}`);

  return window.open(SHELL_PAGE, name, features.join(','));
}

export function keepOnBounds(child: Window, { x, y, width, height }: DisplayBounds): void {
  const isDisplaced =
    Math.max(Math.abs(child.screenX - x), Math.abs(child.screenY - y)) >= POSITION_TOLERANCE_PX;

  if (isDisplaced) child.moveTo(x, y);
  if (isDisplaced || child.outerWidth !== width || child.outerHeight !== height)
    child.resizeTo(width, height);
}
