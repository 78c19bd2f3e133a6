import type { FpsChoice, VideoInfo } from '../manifest';
import { readVideoAlpha } from '../videoAlphaFlag';
import {
  fitWithin,
  fpsOrDefault,
  HIGH_FPS_CAP,
  isKnown,
  LOW_FPS_CAP,
  referenceBitrate,
  sizeCapFor,
  targetBitrate,
} from './encodeLimits';

const BITRATE_TOLERANCE = 1.25;

/** Between the rates that look like 30 and those that look like 60. */
const FPS_QUESTION_THRESHOLD = 40;

const REASONS = ['codec', 'bit-depth', 'hdr', 'resolution', 'frame-rate', 'audio-codec', 'bitrate'] as const;

type Reason = (typeof REASONS)[number];
type Breaches = Partial<Record<Reason, boolean>>;

export interface ComplianceResult {
  compliant: boolean;
  reasons: Reason[];
  targetWidth: number;
  targetHeight: number;
  targetFps: number;
  targetBitrateBps: number;
}

function transparentFormatBreaches({ codec, bitDepth, audioCodec }: VideoInfo): Breaches {
  const isVp9 = codec.startsWith('vp09');

  return {
    codec: !isVp9 && codec !== 'vp8',
    'bit-depth': isVp9 && bitDepth !== 8,
    'audio-codec': audioCodec !== null && audioCodec !== 'opus' && audioCodec !== 'vorbis',
  };
}

function opaqueFormatBreaches({ codec, bitDepth, hdr, audioCodec }: VideoInfo): Breaches {
  return {
    codec: !codec.startsWith('avc1'),
    'bit-depth': bitDepth !== 8,
    hdr,
    'audio-codec': audioCodec !== null && !isAacCodec(audioCodec),
  };
}

function isAacCodec(audioCodec: string | null): boolean {
  return audioCodec?.startsWith('mp4a') ?? false;
}

/** Whether a video plays as it is on every output, and what its master should be if it does not. */
export function checkVideoCompliance(info: VideoInfo, fpsChoice: FpsChoice | null): ComplianceResult {
  const isTransparent = readVideoAlpha(info);
  const codec = isTransparent ? 'vp9Alpha' : 'h264';
  const fpsCap = isTransparent || fpsChoice === 'to30' ? LOW_FPS_CAP : HIGH_FPS_CAP;
  const sizeCap = sizeCapFor(info);
  const fps = fpsOrDefault(info.fps);

  const breaches: Breaches = {
    ...(isTransparent ? transparentFormatBreaches(info) : opaqueFormatBreaches(info)),
    resolution: info.width > sizeCap.width || info.height > sizeCap.height,
    'frame-rate': fps > fpsCap,
    bitrate:
      isKnown(info.bitrateBps) && info.bitrateBps > BITRATE_TOLERANCE * referenceBitrate(codec, info, fps),
  };
  const reasons = REASONS.filter((reason) => breaches[reason]);

  const size = fitWithin(info, sizeCap);
  const targetFps = Math.min(fps, fpsCap);

  return {
    compliant: reasons.length === 0,
    reasons,
    targetWidth: size.width,
    targetHeight: size.height,
    targetFps,
    targetBitrateBps: targetBitrate(codec, info, size, targetFps),
  };
}

/** A file without a picture breaks no limit, yet is nothing to vouch for. */
export function shouldSkipNormalize(info: VideoInfo, { compliant }: ComplianceResult): boolean {
  return compliant && isKnown(info.width) && isKnown(info.height);
}

/** A transparent video is held to 30 whatever the answer, so it is not asked about. */
export function asksFpsChoice(info: VideoInfo): boolean {
  return !readVideoAlpha(info) && info.fps > FPS_QUESTION_THRESHOLD;
}
