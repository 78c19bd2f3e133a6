/*
 * Decides what a measured source needs, and turns that into a job for the worker. decideEncode
 * gives either the encode settings or a word for why there is nothing to encode. Once an encoder
 * is found and the frames are counted, buildNormalizePlan joins these with the settings and with
 * what the output is expected to be.
 */
import type { VideoInfo } from '@shared/media/manifest';
import { type EncodeSettings, isKnown } from '@shared/media/video/encodeLimits';
import { planMasterEncode, planProxyEncode } from '@shared/media/video/encodePlans';
import type { NormalizeKind, NormalizeWorkItem } from '@shared/media/video/normalizeJob';
import type { OutputExpectation } from '@shared/media/video/normalizeVerification';
import { checkVideoCompliance, shouldSkipNormalize } from '@shared/media/video/videoCompliance';
import { readVideoAlpha } from '@shared/media/videoAlphaFlag';
import type { EncoderChoice } from '../encoderSupport';
import type { NormalizeWorkerJob } from '../worker/workerProtocol';

export interface Encode extends EncodeSettings {
  kind: NormalizeKind;
  alpha: boolean;
}

export interface NormalizeJobPlan extends NormalizeWorkerJob, OutputExpectation {
  mediaId: string;
  sourceRelPath: string;
  encoder: EncoderChoice['encoder'];
}

/** What owed work comes to once its source has been measured. */
export function decideEncode(work: NormalizeWorkItem, info: VideoInfo): Encode | 'compliant' | 'no-proxy' {
  const alpha = readVideoAlpha(info);
  // processWorkItem reads its fail reason from this text, and so parks a master at the first try.
  if (!isKnown(info.width) || !isKnown(info.height)) throw new Error('unknown-dimensions');

  // A transparent edit passes this line and the next branch, and gets a master instead.
  if (work.needs === 'proxy720' && alpha && !work.derived) return 'no-proxy';

  if (work.needs === 'proxy720' && !alpha) {
    const proxy = planProxyEncode(info);
    const isSmaller = proxy.width < info.width || proxy.height < info.height;

    // An edit of a small video goes straight to its full copy, which takes no longer.
    if (isSmaller || !work.derived) return { ...proxy, kind: 'proxy720', alpha };
  }

  const compliance = checkVideoCompliance(info, work.fpsChoice);
  // An edit is encoded even from a compliant source, since its adjustments still have to go into
  // the picture.
  if (!work.derived && shouldSkipNormalize(info, compliance)) return 'compliant';

  return { ...planMasterEncode(info, compliance), kind: 'master', alpha };
}

/**
 * With a changed rate, 600 frames at 60 fps become 600 * 30 / 60 = 300 expected frames. A plan
 * expects at least one frame, even if none were counted.
 */
export function buildNormalizePlan(
  work: NormalizeWorkItem,
  source: VideoInfo & { frames: number },
  encode: Encode,
  { encoder, hardwareAcceleration }: EncoderChoice,
): NormalizeJobPlan {
  // From the frames and not from the duration, which is the sound's when that runs on after the picture.
  const frames = encode.fpsChanged
    ? Math.round((source.frames * encode.frameRate) / source.fps)
    : source.frames;

  // The spread must come first: frameRate below replaces the planned rate, with null for a source
  // that keeps its own.
  return {
    ...encode,
    mediaId: work.mediaId,
    sourceRelPath: work.relPath,
    adjust: work.derived?.adjust,
    frameRate: encode.fpsChanged ? encode.frameRate : null,
    encoder,
    hardwareAcceleration,
    expectedFrames: Math.max(1, frames),
    sourceDurationMs: source.durationMs,
  };
}
