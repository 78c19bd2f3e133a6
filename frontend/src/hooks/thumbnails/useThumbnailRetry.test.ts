/*
 * Fails every load of a picture for ten rounds under fake timers, then compares the end phase, the
 * number of different addresses and the retakes with the figures in the table.
 */
import { act, renderHook } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { useThumbnailRetry } from './useThumbnailRetry';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// With the default of three retries, 4 loads are the first one and its retries, as in the media
// case.
test.each([
  { what: 'a media picture', url: 'media://a/thumb.jpg', needsRegen: true, loads: 4, retakes: 0 },
  { what: 'a lost preset picture', url: 'thumbnail://my_song?t=1', needsRegen: true, loads: 5, retakes: 1 },
  {
    what: 'one that cannot be decoded',
    url: 'thumbnail://my_song?t=1',
    needsRegen: false,
    loads: 6,
    retakes: 1,
  },
])('$what that never loads is given up in the end', async ({ url, needsRegen, loads, retakes }) => {
  const captureThumbnail = vi.fn(async (_presetId: string) => ({ success: true }));
  const checkThumbnail = async () => ({ success: true, needsRegen });
  vi.stubGlobal('appAPI', { preset: { captureThumbnail }, presets: { checkThumbnail } });
  vi.useFakeTimers();

  const { result } = renderHook(() => useThumbnailRetry(url, { id: 'my_song', name: 'Song', nodes: [] }));
  const addresses = new Set<string | undefined>();
  // More rounds than the loads of any case, so that an address added after giving up would show in
  // the count.
  for (let round = 0; round < 10; round++) {
    addresses.add(result.current.currentUrl);
    act(result.current.handleImageError);
    // The longest default wait is 1000 * 2 ** 2 = 4000 ms, so one round outlasts each.
    await act(() => vi.advanceTimersByTimeAsync(4000));
  }

  expect(result.current.phase).toBe('failed');
  expect(addresses.size).toBe(loads);
  expect(captureThumbnail.mock.calls.map(([presetId]) => presetId)).toEqual(Array(retakes).fill('my_song'));
});
