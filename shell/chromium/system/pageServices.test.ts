/*
 * Runs the theme's polling on fake timers, from a page that is still loading to a change of
 * colours.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { PageTheme } from './pageServices';

test("the system's colours are known before the workspace asks, and a change is told once", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const evaluate = vi.fn().mockRejectedValueOnce(new Error('The page is loading')).mockResolvedValue(false);
  const theme = new PageTheme({ getAll: () => [{ webContents: { evaluate } }] });
  const updated = vi.fn();
  theme.on('updated', updated);

  // The question at 50 ms fails and the one at 100 ms answers light.
  await vi.advanceTimersByTimeAsync(150);
  expect(theme.shouldUseDarkColors()).toBe(false);

  evaluate.mockResolvedValue(true);
  await vi.advanceTimersByTimeAsync(5000);
  expect(theme.shouldUseDarkColors()).toBe(true);
  // Once from the assumed dark to light, once back to dark.
  expect(updated).toHaveBeenCalledTimes(2);
  expect(evaluate.mock.calls.length).toBeLessThan(6);
});
