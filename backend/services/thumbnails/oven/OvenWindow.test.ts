/*
 * Tests the oven's queue, its time limits, its cancelling and its checks on what the page and the
 * window give back. Each test starts captures, takes the requests that reach the page with
 * `nextRequest`, and decides whether and how to reply. The order matters: a capture behind another
 * reaches the page only when the one before it has ended.
 */
import { MAX_CLIP_BYTES } from '@shared/thumbnails/capture';
import { afterEach, expect, test, vi } from 'vitest';
import { ovenProgram } from '../testing/ovenProgram';

const ORDER = { presetId: 'a', presetData: { nodes: [] }, width: 1920, height: 1080 };
const CLIP = { bytes: new Uint8Array(200), width: 640, height: 360, durationMs: 2000, fps: 24 };

/**
 * Catches at once, so that a failure during some other await is not reported as unhandled. A
 * capture that succeeds gives its picture instead.
 */
const failureOf = (capture: Promise<unknown>) => capture.catch((error: unknown) => error);

// Runs after a failed test too, so fake time cannot leak into the next one.
afterEach(() => vi.useRealTimers());

test('one window serves a burst, outlives a time-out, and goes after two idle minutes', async () => {
  const { oven, ovenWindows, nextRequest, mainWindow } = await ovenProgram();
  vi.useFakeTimers();
  expect(ovenWindows).toEqual([]);

  const [unanswered, second] = [failureOf(oven.capture(ORDER)), oven.capture(ORDER)];
  // The id is right but the sender is the main window, so the reply must not count and the capture
  // runs into its limit.
  mainWindow.post('oven:render-ready', (await nextRequest()).requestId);
  // No reply has come yet, so the longer limit for a first capture applies.
  await vi.advanceTimersByTimeAsync(12_000);
  expect(await unanswered).toMatchObject({ message: expect.stringContaining('timed out after 12000ms') });

  (await nextRequest()).reply('oven:render-ready');
  await second;
  // The idle time starts when the second capture ends: 119 seconds leave the window open, and one
  // more makes the two minutes.
  await vi.advanceTimersByTimeAsync(119_000);
  expect(ovenWindows.map((window) => window.isDestroyed())).toEqual([false]);

  await vi.advanceTimersByTimeAsync(1000);
  expect(ovenWindows.map((window) => window.isDestroyed())).toEqual([true]);
});

test('a quit fails what is running and what is queued at once, and opens nothing more', async () => {
  const { oven, ovenWindows, nextRequest } = await ovenProgram();
  // The still is running and the clip is queued behind it, which is why their messages differ
  // below.
  const failures = [oven.capture(ORDER), oven.captureClip(ORDER)].map(failureOf);
  await nextRequest();
  oven.stop();

  expect(await Promise.all(failures)).toMatchObject([
    { message: 'Oven window stopping' },
    { message: 'Oven window stopped' },
  ]);
  expect(ovenWindows.map((window) => window.isDestroyed())).toEqual([true]);
});

test('a clip gives way to a still, but not to the cancelling of another preset', async () => {
  const { oven, nextRequest } = await ovenProgram();
  const clip = failureOf(oven.captureClip(ORDER));
  const { window, requestId } = await nextRequest();
  // The running clip belongs to preset `a`.
  expect(oven.cancelClipForPreset('b')).toBe(false);

  // Asking for a still is enough to cancel the running clip, and the page is told to abort that
  // clip's request.
  const still = oven.capture(ORDER);
  expect(await clip).toMatchObject({ message: 'Clip capture cancelled', code: undefined });
  expect(window.webContents.send).toHaveBeenCalledWith('oven:render-abort', { requestId });

  (await nextRequest()).reply('oven:render-ready');
  await expect(still).resolves.toMatchObject({ width: 1920 });
});

test('a clip that is cancelled while it waits its turn is never recorded', async () => {
  const { oven, nextRequest } = await ovenProgram();
  const still = oven.capture(ORDER);
  const clip = failureOf(oven.captureClip(ORDER));
  const { reply } = await nextRequest();

  // The second call finds nothing left to cancel. The clip still waits for the still to finish
  // before it fails.
  expect([oven.cancelClipForPreset('a'), oven.cancelClipForPreset('a')]).toEqual([true, false]);
  reply('oven:render-ready');
  await still;
  expect(await clip).toMatchObject({ message: 'Clip capture cancelled' });
});

// Each row gives the channel, what the page sends after the request's id, and the answer expected
// by the caller. Bytes of the right type but a length of 0 or one over the maximum carry a code; a
// plain array or null is malformed and has none.
test.each([
  [
    'oven:render-error',
    ['No video', 'no-video-background'],
    { error: 'No video', code: 'no-video-background' },
  ],
  ['oven:clip-complete', [{ ...CLIP, bytes: new Uint8Array(0) }], { code: 'clip-bytes-out-of-range' }],
  [
    'oven:clip-complete',
    [{ ...CLIP, bytes: new Uint8Array(MAX_CLIP_BYTES + 1) }],
    { code: 'clip-bytes-out-of-range' },
  ],
  [
    'oven:clip-complete',
    [{ ...CLIP, bytes: [1, 2] }],
    { error: 'Malformed clip-complete payload', code: undefined },
  ],
  ['oven:clip-complete', [null], { error: 'Malformed clip-complete payload' }],
  [
    'oven:clip-complete',
    [CLIP],
    { url: expect.stringContaining('media://presets/thumbnails/a.clip1.mp4?v=') },
  ],
])("the page's report reaches the caller with its code (%#)", async (channel, args, expected) => {
  const { mainWindow, nextRequest } = await ovenProgram();
  const answer = mainWindow.invoke('preset:clip:capture', 'a', { nodes: [] });
  (await nextRequest()).reply(channel, ...args);

  expect(await answer).toMatchObject(expected);
});

test('a picture of another shape, or a window that cannot grow, is refused rather than stretched', async () => {
  const { oven, ovenWindows, nextRequest, png } = await ovenProgram();

  async function outcomeOfCopying(width: number, height: number) {
    const outcome = failureOf(oven.capture(ORDER));
    const { window, reply } = await nextRequest();
    window.webContents.capturePage.mockResolvedValue({ png, width, height });
    reply('oven:render-ready');
    return outcome;
  }

  // At 2400 wide the exact height is 1350. One pixel over passes as rounding, two do not.
  expect(await outcomeOfCopying(2400, 1351)).toMatchObject({ width: 2400 });
  expect(await outcomeOfCopying(2400, 1352)).toMatchObject({ code: 'capture-size-mismatch' });
  // The shape is right here, but the picture is smaller than the 1920 by 1080 ordered.
  expect(await outcomeOfCopying(1280, 720)).toMatchObject({ code: 'capture-size-mismatch' });
  // The window now ignores resizing, so a canvas 1920 high cannot fit.
  ovenWindows[0]?.setContentSize.mockImplementation(() => {});
  await expect(oven.capture({ ...ORDER, height: 1920 })).rejects.toMatchObject({
    code: 'viewport-too-small',
  });
  // Even after the refusal, the last call asks for the projector's size again.
  expect(ovenWindows[0]?.setContentSize).toHaveBeenLastCalledWith(1920, 1080);
});
