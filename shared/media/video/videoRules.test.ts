/*
 * Checks how videos are judged, planned for encoding and accepted afterwards, through tables of
 * small changes to one sample of ten seconds of Full HD at 30 fps and 6,000,000 bit/s. Facts that
 * a case leaves out keep the sample's values, so changing the sample shifts results here.
 */
import { describe, expect, test } from 'vitest';
import type { FpsChoice, VideoInfo } from '../manifest';
import { videoInfo } from '../testing/videoInfo';
import { planMasterEncode, planProxyEncode } from './encodePlans';
import { evaluateVerification } from './normalizeVerification';
import { checkVideoCompliance } from './videoCompliance';

const TRANSPARENT = { alpha: true, codec: 'vp09.00.40.08', audioCodec: 'opus' };

describe('compliance', () => {
  // The bitrate limit is 1.25 × 8,000,000, so exactly 10,000,000 passes and one more does not. An
  // fps or bitrate of 0 counts as unmeasured and breaks nothing.
  test.each<[Partial<VideoInfo>, FpsChoice | null, string[], number]>([
    [{ fps: 59.94 }, null, [], 59.94],
    [{ fps: 59.94 }, 'to30', ['frame-rate'], 30],
    [{ fps: 120 }, 'keep60', ['frame-rate'], 60],
    [{ fps: 0, bitrateBps: 0, audioCodec: null }, null, [], 30],
    [{ width: 1080, height: 1920 }, null, [], 30],
    [{ bitrateBps: 10_000_000 }, null, [], 30],
    [{ bitrateBps: 10_000_001 }, null, ['bitrate'], 30],
    [
      { codec: 'hvc1.2', bitDepth: 10, hdr: true, width: 3840, audioCodec: 'opus' },
      null,
      ['codec', 'bit-depth', 'hdr', 'resolution', 'audio-codec'],
      30,
    ],
    [{ ...TRANSPARENT, fps: 60 }, 'keep60', ['frame-rate'], 30],
    [{ ...TRANSPARENT, codec: 'vp8', bitDepth: 10 }, null, [], 30],
    [{ alpha: true }, null, ['codec', 'audio-codec'], 30],
  ])('%j, answered %s: %j', (facts, choice, reasons, targetFps) => {
    expect(checkVideoCompliance(videoInfo(facts), choice)).toMatchObject({
      compliant: reasons.length === 0,
      reasons,
      targetFps,
    });
  });

  test('a master gets the reference bitrate at most, and no more for each pixel than its source had', () => {
    const bitrateOf = (facts: Partial<VideoInfo>) => {
      const info = videoInfo(facts);
      return planMasterEncode(info, checkVideoCompliance(info, 'to30')).bitrateBps;
    };
    const threeHours = 3 * 3600;
    // The size cap allows 2,704,238 bit/s for three hours, which fills 85% of 4 GiB.
    const bytes = (bitrateOf({ durationMs: threeHours * 1000 }) * threeHours) / 8;
    expect(bytes / 1024 ** 3).toBeCloseTo(3.4, 1);

    expect(bitrateOf({ bitrateBps: 0 })).toBe(8_000_000);
    // A quarter of the pixels and half the frames leave 40,000,000 / 8.
    expect(bitrateOf({ width: 3840, height: 2160, fps: 60, bitrateBps: 40_000_000 })).toBe(5_000_000);
    // The source's 6,000,000 is split between the picture and alpha streams.
    expect(bitrateOf(TRANSPARENT)).toBe(3_000_000);
  });
});

describe('the proxy', () => {
  // Sides round down to even numbers, so 641 becomes 640. The box is not turned for portrait: 1080
  // × 0.375 = 405, which becomes 404.
  test.each([
    [
      { width: 641, height: 360, fps: 29.97 },
      { width: 640, height: 360, fpsChanged: false },
    ],
    [
      { width: 3840, height: 2160, fps: 60 },
      { width: 1280, height: 720, frameRate: 30, fpsChanged: true },
    ],
    [
      { width: 1080, height: 1920, fps: 0 },
      { width: 404, height: 720, frameRate: 30, fpsChanged: false },
    ],
  ])('of %j is %j', (facts, plan) => {
    expect(planProxyEncode(videoInfo(facts))).toMatchObject(plan);
  });

  test('is refused for a transparent video, and for one without a size', () => {
    expect(() => planProxyEncode(videoInfo(TRANSPARENT))).toThrow('alpha-no-proxy');
    expect(() => planProxyEncode(videoInfo({ height: 0 }))).toThrow('unknown-dimensions');
  });
});

// Both tolerances include their edge: 200 ms is 2% of ten seconds. Short sources get at least 1
// ms, so 2 ms off fails. Size is checked before frames, which decides the last case.
test.each([
  [{ outputFrames: 299, outputDurationMs: 10_200 }, null],
  [{ outputFrames: 298 }, 'frame-count'],
  [{ outputFrames: 298, fpsChanged: true }, null],
  [{ outputDurationMs: 10_201 }, 'duration'],
  [{ sourceDurationMs: 20, outputDurationMs: 22 }, 'duration'],
  [{ outputBytes: 0, outputFrames: 0 }, 'empty-output'],
])('an output with %j is refused for: %s', (changes, reason) => {
  const exact = {
    outputBytes: 1,
    outputFrames: 300,
    expectedFrames: 300,
    fpsChanged: false,
    sourceDurationMs: 10_000,
    outputDurationMs: 10_000,
  };

  expect(evaluateVerification({ ...exact, ...changes }).reason).toBe(reason);
});
