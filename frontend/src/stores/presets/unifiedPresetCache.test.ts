/*
 * Tests how UnifiedPresetCache ages its entries, by moving the clock and counting or changing what
 * the stubbed library returns.
 */
import { presetOf } from '@shared/presets/testing/presetOf';
import { afterEach, expect, it, vi } from 'vitest';
import { stubPresetLibrary } from './testing/stubPresetLibrary';
import { UnifiedPresetCache } from './unifiedPresetCache';

/**
 * Only the date is mocked, so real timers keep running and polling works. Steps add up, as each
 * starts from the mocked time.
 */
const passMinutes = (minutes: number) => vi.setSystemTime(Date.now() + minutes * 60_000);

afterEach(() => void vi.useRealTimers());

it('serves a stale copy while it fetches a new one, but waits rather than serve an expired one', async () => {
  const { files } = await stubPresetLibrary(presetOf([], { name: 'First' }));
  const cache = new UnifiedPresetCache();
  const name = async () => (await cache.get('preset'))?.name;
  await name();

  files.set('preset', presetOf([], { name: 'Second' }));
  // Six minutes make the copy stale but still usable; the twenty further on make the next one
  // expired.
  passMinutes(6);
  expect(await name()).toBe('First');
  await expect.poll(name).toBe('Second');

  files.set('preset', presetOf([], { name: 'Third' }));
  passMinutes(20);
  expect(await name()).toBe('Third');
});

it('asks for a missing preset once in thirty seconds', async () => {
  const { bridge } = await stubPresetLibrary();
  const cache = new UnifiedPresetCache();

  await Promise.all([cache.get('gone'), cache.get('gone')]);
  await cache.get('gone');
  expect(bridge.load).toHaveBeenCalledTimes(1);

  // That is 36 seconds, just past the thirty for which a miss is remembered.
  passMinutes(0.6);
  await cache.get('gone');
  expect(bridge.load).toHaveBeenCalledTimes(2);
});
