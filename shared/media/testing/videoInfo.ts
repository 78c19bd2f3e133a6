import type { VideoInfo } from '../manifest';

/** Ten seconds of Full HD with sound, which plays everywhere as it is. */
export function videoInfo(changes: Partial<VideoInfo> = {}): VideoInfo {
  return {
    width: 1920,
    height: 1080,
    fps: 30,
    codec: 'avc1.640028',
    bitDepth: 8,
    durationMs: 10_000,
    bitrateBps: 6_000_000,
    audioCodec: 'mp4a.40.2',
    hdr: false,
    ...changes,
  };
}
