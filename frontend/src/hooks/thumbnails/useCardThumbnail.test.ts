/*
 * Checks how failing pictures are retried, with fake timers and a stubbed appAPI. The first test
 * drives the card hook until it gives up and counts the addresses tried and the pictures retaken.
 * The second drives the retry hook directly, for its callbacks and its reset.
 */
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useCardThumbnail } from './useCardThumbnail';
import { useThumbnailRetry } from './useThumbnailRetry';

const PRESET_URL = 'thumbnail://my_song?t=1';

beforeEach(() => void vi.useFakeTimers());

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// `loads` counts different addresses, not rounds. The media picture has no retake although its
// check would ask for one.
test.each([
  { what: 'a media picture', url: 'media://a/thumb.jpg', needsRegen: true, loads: 4, retakes: 0 },
  { what: 'a lost preset picture', url: PRESET_URL, needsRegen: true, loads: 5, retakes: 1 },
  { what: 'one that cannot be decoded', url: PRESET_URL, needsRegen: false, loads: 6, retakes: 1 },
])('$what that never loads is given up in the end', async ({ url, needsRegen, loads, retakes }) => {
  const captureThumbnail = vi.fn(async (_presetId: string) => ({ success: true }));
  const checkThumbnail = async () => ({ success: true, needsRegen });
  vi.stubGlobal('appAPI', { preset: { captureThumbnail }, presets: { checkThumbnail } });

  const preset = { id: 'my_song', name: 'Song', nodes: [] };
  // The kind is 'song' even for the media address, so lazy loading does not hold the picture back.
  const { result } = renderHook(
    () => useCardThumbnail({ kind: 'song', thumbnail: url }, true, preset).thumbnailRetry,
  );
  const addresses = new Set<string | undefined>();
  // Ten rounds are more than the largest expected count of 6, so the hook must have stopped by
  // itself. Each round fails the picture, then lets 4 seconds pass for a retry.
  for (let round = 0; round < 10; round++) {
    addresses.add(result.current.currentUrl);
    act(result.current.handleImageError);
    await act(() => vi.advanceTimersByTimeAsync(4000));
  }

  expect(result.current.errorState).toBe('PERMANENT_ERROR');
  expect(addresses.size).toBe(loads);
  expect(captureThumbnail.mock.calls.map(([presetId]) => presetId)).toEqual(Array(retakes).fill('my_song'));
});

test('a caller hears of each retry once and of why a retake failed, and can start afresh', async () => {
  vi.stubGlobal('appAPI', { presets: { checkThumbnail: async () => ({ success: true, needsRegen: true }) } });
  const options = {
    onRetry: vi.fn(),
    onFatalError: vi.fn(),
    regenerate: () => Promise.reject(new Error('No oven')),
  };
  const { result } = renderHook(() => useThumbnailRetry('my_song', PRESET_URL, options));

  act(result.current.handleImageError);
  // A second error before the retry has run must not count as another one: onRetry is expected
  // once, with 1.
  act(result.current.handleImageError);
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(options.onRetry.mock.calls).toEqual([[1, 'TRANSIENT_ERROR']]);

  await act(async () => result.current.triggerRegeneration());
  expect(result.current.errorState).toBe('REGENERATION_ERROR');
  // The message of the rejected retake reaches the caller together with the preset id.
  expect(options.onFatalError.mock.calls).toEqual([['No oven', 'my_song']]);

  act(result.current.reset);
  expect(result.current).toMatchObject({ errorState: undefined, retryCount: 0, currentUrl: PRESET_URL });
});
