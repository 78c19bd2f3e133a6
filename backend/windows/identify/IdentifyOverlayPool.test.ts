/*
 * Runs the overlay pool on a fake desk with fake timers, following one set of windows from
 * pre-warming through a flash on all displays, a flash on one and the automatic hiding. Windows
 * stay in creation order, so the primary's overlay, first built by the flash, comes last.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fakeDesk, screenAt } from '../../services/displays/testing/fakeDesk';
import { IdentifyOverlayPool } from './IdentifyOverlayPool';

afterEach(() => void vi.useRealTimers());

test('warm overlays are shown as they are, follow their display, and hide five seconds after the last flash', () => {
  vi.useFakeTimers();
  const { shell, connect, mainWindow } = fakeDesk(screenAt(8, 1920), screenAt(9, -1920));
  const pool = new IdentifyOverlayPool(shell, () => mainWindow);
  const overlays = () => shell.windows.getAll().filter((window) => window !== mainWindow);
  const shownAt = () => overlays().flatMap((window) => (window.isVisible() ? window.getBounds().x : []));

  pool.prewarmOverlays();
  expect(overlays().map((window) => window.getBounds().height)).toEqual([1080, 1080]);
  expect(shownAt()).toEqual([]);

  pool.identify('corners');
  expect(shownAt()).toEqual([-1920, 1920, 0]);

  vi.advanceTimersByTime(4000);
  connect(screenAt(8, 2000), screenAt(9, -1920));
  pool.identify('corners', 8);
  vi.advanceTimersByTime(4000);
  // An unknown id returns before the timer is touched. The flash at 4000 ms therefore still sets
  // the end, at 9000 ms.
  expect(pool.identify('corners', 77)).toBe(false);
  expect(shownAt()).toEqual([2000]);
  expect(overlays()[1]?.loadURL.mock.calls).toEqual([[expect.stringContaining('Display%203')]]);

  vi.advanceTimersByTime(1000);
  expect(shownAt()).toEqual([]);
});
