/*
 * Checks where the main window opens from a saved state, and how it moves off a display that an
 * output needs. The table feeds raw saved values through the loader into the bounds calculation,
 * so schema rejection and fallback are tested together.
 */
import { expect, it } from 'vitest';
import { fakeDesk, screenAt } from '../services/displays/testing/fakeDesk';
import { initialBounds, leaveDisplay, loadSavedWindowState } from './mainWindowState';

/**
 * The work area loses 20 pixels at the top, so a result fitted to it differs from one fitted to
 * the full bounds.
 */
const screen = (x: number, width: number, height: number) => ({
  id: x,
  label: 'Booth',
  bounds: { x, y: 0, width, height },
  workArea: { x, y: 20, width, height: height - 20 },
});
/**
 * Covers x from -1280 up to but not including 0, so a window saved at x 0 is off it.
 */
const displays = [screen(-1280, 1280, 720)];
/**
 * Left out of the list above, so a state that matches no screen yields a size without a position.
 */
const primary = screen(5000, 1920, 1080);
const size = { width: 1100, height: 700 };

// In the oversized case, 1920 exceeds the 1280 available, so the width shrinks and x moves to the
// left edge; 650 fits within 700, so y stays at 100.
it.each([
  ['on a screen', { x: -1280, y: 10, ...size }, { x: -1280, y: 10, ...size }],
  [
    'on a screen that is still there',
    { x: -1280, y: 10, ...size, display: { id: -1280, label: 'Booth' } },
    { x: -1280, y: 10, ...size },
  ],
  ['where another screen stands', { x: -1280, y: 10, ...size, display: { id: -1280, label: 'TV' } }, size],
  ['on its right edge', { x: 0, y: 10, ...size }, size],
  ['with no width', { x: 9000, y: 0, width: 0, height: 700 }, { width: 1600, height: 700 }],
  [
    'larger than its screen',
    { x: -1000, y: 100, width: 1920, height: 650 },
    { x: -1280, y: 100, width: 1280, height: 650 },
  ],
  ['of the wrong shape', { x: '-20', y: 10, ...size }, { width: 1600, height: 900 }],
])('opens the window sensibly from a saved state %s', (_, saved, bounds) => {
  const state = loadSavedWindowState({ get: () => saved, set: () => {} });

  expect(initialBounds(state, displays, primary)).toEqual(bounds);
});

it('fits the first window to a small laptop, but not below what the workspace needs', () => {
  // The height is 768 less the 20 pixels, hence 748. On the 800 by 600 screen the minimum size
  // wins over the work area.
  expect(initialBounds(undefined, [], screen(0, 1366, 768))).toEqual({ width: 1366, height: 748 });
  expect(initialBounds(undefined, [], screen(0, 800, 600))).toEqual({ width: 1024, height: 640 });
});

it("makes room for an output on the operator's own screen, but leaves that one to no output", () => {
  const projector = screenAt(2, 1920);
  const { shell, mainWindow } = fakeDesk(projector);
  mainWindow.setBounds({ x: 2000, y: 50, width: 1600, height: 900 });

  leaveDisplay(mainWindow, 2, shell.displays);
  // Centred on the primary display: (1920 - 1600) / 2 = 160 and (1080 - 900) / 2 = 90.
  const moved = { x: 160, y: 90, width: 1600, height: 900 };
  expect(mainWindow.getBounds()).toEqual(moved);

  // Neither call moves the window: display 1 is the primary, and display 2 no longer holds the
  // window.
  leaveDisplay(mainWindow, 1, shell.displays);
  leaveDisplay(mainWindow, 2, shell.displays);
  expect(mainWindow.getBounds()).toEqual(moved);
});
