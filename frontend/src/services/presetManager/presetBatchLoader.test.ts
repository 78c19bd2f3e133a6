/*
 * Runs the loader on fake timers with loads that take a second each, to see how cards that come
 * and go are batched.
 */
import { sleep } from '@shared/utils/sleep';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createPresetBatchLoader } from './presetBatchLoader';

it('loads ten at a time, takes in a card that comes during a run, and skips one that has gone', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const load = vi.fn((_id: string) => sleep(1000));
  const loader = createPresetBatchLoader(load);

  for (let card = 0; card < 12; card++) loader.registerPreset(`card-${card}`);
  await vi.advanceTimersByTimeAsync(100);
  loader.registerPreset('late');
  loader.unregisterPreset('card-11');
  // The wait for the late card ends while the first ten still load, and must not start a second
  // run beside them.
  await vi.advanceTimersByTimeAsync(100);
  expect(load).toHaveBeenCalledTimes(10);

  await vi.runAllTimersAsync();
  expect(load.mock.calls.slice(10).flat()).toEqual(['card-10', 'late']);
});
