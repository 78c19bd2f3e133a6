import type { VideoInfo } from '../manifest';
import { readVideoAlpha } from '../videoAlphaFlag';
import {
  changesFps,
  type EncodeSettings,
  fittingBitrate,
  fitWithin,
  fpsOrDefault,
  isKnown,
  LOW_FPS_CAP,
  targetBitrate,
} from './encodeLimits';
import type { ComplianceResult } from './videoCompliance';

const PROXY_BOX = { width: 1280, height: 720 };

/** The small copy that previews play. It is H.264, which would flatten a transparent video. */
export function planProxyEncode(info: VideoInfo): EncodeSettings {
  if (readVideoAlpha(info)) throw new Error('alpha-no-proxy');
  if (!isKnown(info.width) || !isKnown(info.height)) throw new Error('unknown-dimensions');

  const size = fitWithin(info, PROXY_BOX);
  const frameRate = Math.min(fpsOrDefault(info.fps), LOW_FPS_CAP);

  return {
    ...size,
    frameRate,
    bitrateBps: fittingBitrate(targetBitrate('h264', info, size, frameRate), info),
    fpsChanged: changesFps(info.fps, frameRate),
  };
}

export function planMasterEncode(info: VideoInfo, targets: ComplianceResult): EncodeSettings {
  // The picture and its alpha plane are two streams, and each is given the rate that is asked for.
  const streams = readVideoAlpha(info) ? 2 : 1;

  return {
    width: targets.targetWidth,
    height: targets.targetHeight,
    frameRate: targets.targetFps,
    bitrateBps: Math.max(1, Math.round(fittingBitrate(targets.targetBitrateBps, info) / streams)),
    fpsChanged: changesFps(info.fps, targets.targetFps),
  };
}
