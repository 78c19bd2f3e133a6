import { z } from 'zod';
import {
  type FpsChoice,
  isFpsChoice,
  isNormalizeState,
  isVideoInfo,
  type NormalizeState,
  type VideoInfo,
} from '../media/manifest';
import type { MediaItem } from '../media/mediaItem';
import { isOutputContainerFor, NORMALIZE_KINDS, type NormalizeWorkItem } from '../media/video/normalizeJob';
import { type Failure, invoke, push, type Result } from './contract';

export interface MediaRange {
  bytes: Uint8Array<ArrayBuffer>;
  totalSize: number;
}

export interface MediaNormalized {
  mediaId: string;
  relPath: string;
  ext: string;
  state: NormalizeState;
  proxyRelPath: string | null;
  masterReplaced?: true;
}

export interface MediaProxyReady {
  mediaId: string;
  proxyRelPath: string;
}

const mediaId = z.string();
const handle = z.string();
const container = z.enum(['mp4', 'webm']);
const videoInfo = z.custom<VideoInfo>(isVideoInfo, 'Invalid video info');

const target = z
  .object({
    mediaId,
    kind: z.enum(NORMALIZE_KINDS, 'Invalid normalize kind'),
    container: container.default('mp4'),
  })
  .refine((job) => isOutputContainerFor(job.kind, job.container), 'Invalid normalize container');

const result = z.object({
  info: videoInfo,
  container,
  encoder: z.enum(['hardware', 'software']),
  expectedFrames: z.number(),
  outputFrames: z.number(),
  sourceDurationMs: z.number(),
  fpsChanged: z.boolean(),
});

/** Only the page reaches the encoders and only the main process the disk, so a job's bytes cross here. */
export const mediaNormalizeChannels = {
  /** The bytes from `start` up to `end` of a library file. An empty range asks for the size alone. */
  readRange: invoke('media:readRange', z.string(), z.number(), z.number()).returns<MediaRange | Failure>(),
  setVideoInfo: invoke('media:setVideoInfo', mediaId, videoInfo).returns<MediaItem | Failure>(),
  setNormalizeFpsChoice: invoke(
    'media:normalize:setFpsChoice',
    mediaId,
    z.custom<FpsChoice>(isFpsChoice, 'Invalid fps choice'),
  ).returns<Result>(),
  setNormalizeState: invoke(
    'media:normalize:setState',
    mediaId,
    z.custom<NormalizeState>(isNormalizeState, 'Invalid normalize state'),
  ).returns<MediaItem | Failure>(),
  listNormalizeWork: invoke('media:normalize:listWork').returns<NormalizeWorkItem[] | Failure>(),
  /** The later calls of a job name its handle, so the page never names a path to write to. */
  normalizeBegin: invoke('media:normalize:begin', target).returns<{ handle: string } | Failure>(),
  /** Writes the bytes at a position of the output. */
  normalizeChunk: invoke(
    'media:normalize:chunk',
    handle,
    z.instanceof(Uint8Array, { error: 'Invalid chunk' }),
    z.number(),
  ).returns<Result>(),
  /** A refusal has already discarded the output and counted the attempt. */
  normalizeCommit: invoke('media:normalize:commit', handle, result).returns<MediaNormalized | Failure>(),
  normalizeAbort: invoke('media:normalize:abort', handle, z.string()).returns<Result>(),
  onNormalized: push<MediaNormalized>('media:normalized'),
  onProxyReady: push<MediaProxyReady>('media:proxy-ready'),
};
