import type { VideoInfo } from '../manifest';

export interface FrameSize {
  width: number;
  height: number;
}

/** What an encoder is asked for. */
export interface EncodeSettings extends FrameSize {
  frameRate: number;
  bitrateBps: number;
  /** The frames are resampled; otherwise they keep the source's own timing. */
  fpsChanged: boolean;
}

const DEFAULT_FPS = 30;
export const LOW_FPS_CAP = 30;
export const HIGH_FPS_CAP = 60;

const FULL_HD_AREA = 1920 * 1080;

/** What Full HD at 30 frames a second deserves. The VP9 figure covers the picture and its alpha plane. */
const FULL_HD_BITRATE = { h264: 8_000_000, vp9Alpha: 8_000_000 };

/** The longest file that a conversion may write. */
export const MAX_ENCODED_BYTES = 4 * 1024 ** 3;

/** An encoder may miss its rate by a little, and the sound needs room too. */
const FILLED_SHARE = 0.85;

export type TargetCodec = keyof typeof FULL_HD_BITRATE;

/** A probe reports what it could not measure as 0. */
export function isKnown(measure: number): boolean {
  return Number.isFinite(measure) && measure > 0;
}

export function fpsOrDefault(fps: number): number {
  return isKnown(fps) ? fps : DEFAULT_FPS;
}

export function changesFps(sourceFps: number, targetFps: number): boolean {
  return isKnown(sourceFps) && Math.round(sourceFps) !== Math.round(targetFps);
}

/** Full HD, turned on its side for a portrait video. */
export function sizeCapFor({ width, height }: FrameSize): FrameSize {
  return height > width ? { width: 1080, height: 1920 } : { width: 1920, height: 1080 };
}

/** Keeps the aspect and never enlarges. The sides are even, because encoders halve them for the colour. */
export function fitWithin(size: FrameSize, box: FrameSize): FrameSize {
  const scale = Math.min(box.width / size.width, box.height / size.height, 1);
  const evenSide = (side: number) => Math.max(2, 2 * Math.floor(Math.round(side * scale) / 2));

  return { width: evenSide(size.width), height: evenSide(size.height) };
}

/** More pixels and more frames are more alike, so the rate grows more slowly than either. */
export function referenceBitrate(codec: TargetCodec, { width, height }: FrameSize, fps: number): number {
  return FULL_HD_BITRATE[codec] * ((width * height) / FULL_HD_AREA) ** 0.5 * (fps / 30) ** 0.6;
}

/** The rate, or the highest at which so long a video still fits into one file. */
export function fittingBitrate(bitrateBps: number, { durationMs }: VideoInfo): number {
  if (!isKnown(durationMs)) return bitrateBps;
  return Math.min(bitrateBps, Math.floor((MAX_ENCODED_BYTES * FILLED_SHARE * 8000) / durationMs));
}

/** The reference rate, but never more for each pixel than the source had: an encode cannot add detail. */
export function targetBitrate(codec: TargetCodec, source: VideoInfo, size: FrameSize, fps: number): number {
  const areaFactor = (size.width * size.height) / (source.width * source.height);
  const fpsFactor = isKnown(source.fps) ? fps / source.fps : 1;
  const scaled = isKnown(source.bitrateBps) ? source.bitrateBps * areaFactor * fpsFactor : Infinity;

  return Math.max(1, Math.round(Math.min(referenceBitrate(codec, size, fps), scaled)));
}
