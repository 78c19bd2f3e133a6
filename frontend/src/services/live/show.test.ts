/*
 * Follows one show from its first slide to its end on a fake clock, with the main process replaced
 * by a mock. It checks the state, the listener's calls and the reports together.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useShowStore } from '@/stores/live/showStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isShowUnderWay, keepShow, noteSlideShown, onShowChange } from './show';

const MINUTE_MS = 60_000;
const reportShow = vi.fn();
const changes: boolean[] = [];
const outputs = () => useUnifiedStore.getState().outputs;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('presentAPI', { reportShow });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('follows the screens and the clock, tells the main process, and goes on after a reload of the page', async () => {
  const stops = [keepShow(), onShowChange((isUnderWay) => changes.push(isUnderWay))];
  noteSlideShown();
  // A slide shown while no screen is on does not begin a show.
  expect(isShowUnderWay()).toBe(false);

  outputs().registerLocalOutput('MAIN');
  noteSlideShown();
  outputs().unregisterLocalOutput('MAIN');
  // The screen is gone, but four minutes later the show still counts as under way; the fifth
  // minute ends it.
  vi.advanceTimersByTime(4 * MINUTE_MS);
  expect(isShowUnderWay()).toBe(true);
  expect(reportShow).toHaveBeenLastCalledWith(useShowStore.getState().show);

  // Drops the loaded modules, so the import builds new stores that can know of the show only from
  // what was remembered outside them.
  vi.resetModules();
  const reloaded = await import('./show');
  expect(reloaded.isShowUnderWay()).toBe(true);

  vi.advanceTimersByTime(MINUTE_MS);
  expect([isShowUnderWay(), changes]).toEqual([false, [true, false]]);
  expect(reportShow).toHaveBeenLastCalledWith(null);
  for (const stop of stops) stop();
});
