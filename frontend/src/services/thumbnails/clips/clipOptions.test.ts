/*
 * Covers the defaults, the refusals and the progress throttling of the clip settings, plus the
 * shape check that compositing makes with them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { clipSettingsOf } from './clipOptions';
import { compositeFrames } from './compositeFrames';

afterEach(() => vi.useRealTimers());

test('options that make no sense give way to the defaults', () => {
  const settings = clipSettingsOf({
    size: { width: 640.5, height: 360 },
    fps: Number.NaN,
    maxDurationMs: -5,
    bitrateBps: 900_000,
  });

  // One fractional side discards the whole size, while the valid bitrate is kept.
  expect(settings).toMatchObject({
    size: { width: 1280 },
    fps: 24,
    maxDurationMs: 15_000,
    bitrateBps: 900_000,
  });
});

test('a background must be opaque, and a size of the same shape as the design', async () => {
  // The space and capital in the first value check that the text is normalised before it is
  // compared.
  for (const backgroundColor of [' Transparent', 'rgba(0, 0, 0, 0.5)', 'hsl(0 0% 0% / 50%)']) {
    expect(() => clipSettingsOf({ backgroundColor })).toThrow('must be opaque');
  }
  for (const backgroundColor of ['navy', 'rgb(0, 0, 0)', 'hsl(0 0% 0% / 100%)']) {
    expect(clipSettingsOf({ backgroundColor })).toMatchObject({ backgroundColor });
  }

  const tooTall = clipSettingsOf({ size: { width: 640, height: 400 } });
  await expect(
    compositeFrames(document.body, document.createElement('video'), tooTall),
  ).rejects.toMatchObject({
    code: 'aspect-mismatch',
    message: expect.stringContaining('a height of ~360'),
  });
});

test('progress is thinned out and never goes back, but its end always gets through', () => {
  vi.useFakeTimers();
  const onProgress = vi.fn();
  const { reportProgress } = clipSettingsOf({ onProgress });

  // The first report passes at once. 0.5 is held back but remembered, so the later call with 0.2
  // reports 0.5. Then 7 is clamped to 1, which skips the interval.
  reportProgress(0.1);
  reportProgress(0.5);
  vi.advanceTimersByTime(250);
  reportProgress(0.2);
  reportProgress(7);
  expect(onProgress.mock.calls.flat()).toEqual([0.1, 0.5, 1]);
});
