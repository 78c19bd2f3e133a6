/*
 * Sends work items through the real planning with stubbed tools, and looks at two results: the
 * state that was marked and the plan that reached the job. Each test varies the owed work, the
 * measured facts or one tool, and leaves the rest to a default run that succeeds.
 */
import type { VideoInfo } from '@shared/media/manifest';
import { videoInfo } from '@shared/media/testing/videoInfo';
import type { NormalizeWorkItem } from '@shared/media/video/normalizeJob';
import { expect, test, vi } from 'vitest';
import type { EncoderChoice } from '../encoderSupport';
import { processWorkItem, type WorkItemTools } from './processWorkItem';

const ENCODER: EncoderChoice = {
  supported: true,
  encoder: 'software',
  codec: 'x',
  hardwareAcceleration: 'no-preference',
};
const EDIT = { needs: 'proxy720', derived: { sourceMediaId: 's', adjust: { tint: 5 } } } as const;
const TRANSPARENT = { alpha: true, codec: 'vp8', audioCodec: null };

async function run(
  work: Partial<NormalizeWorkItem>,
  facts: Partial<VideoInfo>,
  changes: Partial<WorkItemTools> = {},
  isLastAttempt = false,
) {
  const info = videoInfo(facts);
  const markState = vi.fn<WorkItemTools['markState']>(async () => {});
  const runJob = vi.fn<WorkItemTools['runJob']>(async () => ({ ok: true, outBytes: 1 }));

  await processWorkItem(
    { mediaId: 'v', relPath: 'a', needs: 'master', fpsChoice: null, ...work },
    isLastAttempt,
    {
      probe: async () => info,
      // Ten seconds of picture whatever the duration says, so 300 frames at 30 fps and 600 at 60.
      countSourceFrames: async () => info.fps * 10,
      probeEncoderSupport: async () => ENCODER,
      setVideoInfo: async () => {},
      markState,
      runJob,
      ...changes,
    },
  );

  // A field stays undefined when its tool was not called. toEqual passes over undefined fields, so
  // an expected {} means that nothing was settled and nothing was encoded.
  return { state: markState.mock.lastCall?.[1], plan: runJob.mock.lastCall?.[0] };
}

// In the case of the longer sound, 12 s at 30 fps would give 360 frames. The expected 300 shows
// that the count comes from the picture.
test.each<[string, Partial<NormalizeWorkItem>, Partial<VideoInfo>, object]>([
  [
    'another codec',
    {},
    { codec: 'vp8' },
    { kind: 'master', frameRate: null, expectedFrames: 300, alpha: false },
  ],
  ['60 to 30', { fpsChoice: 'to30' }, { fps: 60 }, { frameRate: 30, expectedFrames: 300, fpsChanged: true }],
  [
    'sound that outlasts the picture',
    { fpsChoice: 'to30' },
    { fps: 60, durationMs: 12_000 },
    { expectedFrames: 300 },
  ],
  ['a proxy', { needs: 'proxy720' }, { width: 640, height: 360 }, { kind: 'proxy720', width: 640 }],
  ['an edit', EDIT, {}, { kind: 'proxy720', width: 1280, adjust: { tint: 5 } }],
  [
    'an edit of a small video',
    EDIT,
    { width: 1280, height: 720, bitrateBps: 1e6 },
    { kind: 'master', adjust: { tint: 5 } },
  ],
  ['an edit of a transparent video', EDIT, TRANSPARENT, { kind: 'master', alpha: true }],
])('plans %s', async (_what, work, facts, plan) => {
  expect(await run(work, facts)).toMatchObject({ state: undefined, plan });
});

test('encodes nothing for a video that is fine, for the proxy of a transparent one, or without stored facts', async () => {
  const setVideoInfo = () => Promise.reject(new Error('disk full'));

  expect(await run({}, {})).toEqual({ state: 'compliant' });
  expect(await run({ needs: 'proxy720' }, TRANSPARENT)).toEqual({});
  // HDR makes this video need a master, so it is the failed write that keeps the job from running.
  expect(await run({}, { hdr: true }, { setVideoInfo })).toEqual({});
});

test('parks a master that cannot be made: at once when it knows why, else at the last try, and never for a proxy', async () => {
  const noEncoder = { probeEncoderSupport: async () => ({ ...ENCODER, supported: false }) };
  // No known fail reason matches this text, so it counts as unexplained and is worth a second try.
  const unreadable = { probe: () => Promise.reject(new Error('file has no video track')) };

  expect(await run({}, { hdr: true }, noEncoder)).toEqual({ state: 'failed' });
  // Unknown dimensions are a known reason, and so settle the state without waiting for the last
  // attempt.
  expect(await run({}, { width: 0 })).toEqual({ state: 'failed' });
  expect(await run({}, {}, unreadable)).toEqual({});
  expect(await run({}, {}, unreadable, true)).toEqual({ state: 'failed' });
  // Even at its last try a proxy marks nothing, as the video can do without it.
  expect(await run({ needs: 'proxy720' }, {}, unreadable, true)).toEqual({});
});
