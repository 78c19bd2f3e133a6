/*
 * Finds a frame worth showing in a video and encodes it as a small WebP image. `findPoster` seeks
 * through a few moments, draws each frame at a tiny size and has it judged. The first good frame
 * wins at once, and otherwise the brightest dim one serves. One deadline spans the metadata wait
 * and all the seeks, and whatever goes wrong becomes an outcome without a poster.
 */
import { withTimeout } from '@shared/utils/withTimeout';
import { waitForEvent } from '@/utils/playback/waitForEvent';
import { withHiddenVideo } from '../hiddenVideo';
import { judgeFrame, measureFrameStats, posterSeekPoints } from './posterRules';

/**
 * The judgement needs only averages, so 576 pixels are read back instead of a full frame.
 */
const PROBE_WIDTH = 32;
const PROBE_HEIGHT = 18;
const METADATA_TIMEOUT_MS = 10_000;
const SEEK_TIMEOUT_MS = 8000;

/** A player outside the document may never report a frame as shown, although it has one. */
const PRESENTED_TIMEOUT_MS = 300;

const DEFAULTS = { maxWidth: 320, maxHeight: 180, quality: 0.8, timeoutMs: 20_000 };

type PosterSettings = typeof DEFAULTS;

export type PosterOutcome = 'ok' | 'dim' | 'timeout' | 'no-metadata' | 'all-blank' | 'error';

interface PosterResult {
  outcome: PosterOutcome;
  poster: string | null;
}

function drawFrame(video: HTMLVideoElement, width: number, height: number): CanvasRenderingContext2D {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('no-2d-context');

  context.imageSmoothingQuality = 'high';
  context.drawImage(video, 0, 0, width, height);
  return context;
}

function encodePoster(video: HTMLVideoElement, { maxWidth, maxHeight, quality }: PosterSettings): string {
  const width = video.videoWidth || maxWidth;
  const height = video.videoHeight || maxHeight;
  // One factor for both sides keeps the shape: 1080 by 1920 is scaled by 0.09375 to 101 by 180.
  // The 1 in the minimum prevents enlarging, and the outer maximum keeps a very thin picture from
  // rounding to a side of 0.
  const scaled = (side: number) =>
    Math.max(1, Math.round(side * Math.min(maxWidth / width, maxHeight / height, 1)));

  return drawFrame(video, scaled(width), scaled(height)).canvas.toDataURL('image/webp', quality);
}

async function seekTo(video: HTMLVideoElement, time: number, limitMs: number): Promise<boolean> {
  // Asked for before the seek starts, so that the frame it brings can't be missed.
  const presented = new Promise((resolve) => video.requestVideoFrameCallback(resolve));
  video.currentTime = time;

  await waitForEvent(video, ['seeked', 'error'], limitMs);
  await withTimeout(presented, PRESENTED_TIMEOUT_MS, { fallback: null });
  // Neither wait decides the result. What counts is whether the player now holds a frame that can
  // be drawn.
  return video.readyState >= video.HAVE_CURRENT_DATA;
}

async function findPoster(video: HTMLVideoElement, settings: PosterSettings): Promise<PosterResult> {
  const deadline = Date.now() + settings.timeoutMs;
  // With 3 seconds left, a seek gets 3 seconds and not its usual 8.
  const within = (limitMs: number) => Math.min(limitMs, deadline - Date.now());

  const loaded = await waitForEvent(video, ['loadedmetadata', 'error'], within(METADATA_TIMEOUT_MS));
  if (loaded !== 'loadedmetadata') return { outcome: 'no-metadata', poster: null };

  let dim: (PosterResult & { luma: number }) | undefined;

  for (const time of posterSeekPoints(video.duration)) {
    if (Date.now() >= deadline) return dim ?? { outcome: 'timeout', poster: null };
    // A moment that can't be reached is skipped, since a later one may still work.
    if (!(await seekTo(video, time, within(SEEK_TIMEOUT_MS)))) continue;

    const probe = drawFrame(video, PROBE_WIDTH, PROBE_HEIGHT).getImageData(0, 0, PROBE_WIDTH, PROBE_HEIGHT);
    const stats = measureFrameStats(probe.data);
    const verdict = judgeFrame(stats);

    if (verdict === 'good') return { outcome: 'ok', poster: encodePoster(video, settings) };
    // With mean brightness 8, 12 and 10 in turn, the second frame replaces the first and the third
    // is ignored.
    if (verdict === 'dim' && stats.meanLuma > (dim?.luma ?? 0))
      dim = { outcome: 'dim', poster: encodePoster(video, settings), luma: stats.meanLuma };
  }

  return dim ?? { outcome: 'all-blank', poster: null };
}

/** An early frame that shows something, as a WebP data address, or null. Never rejects. */
export async function extractVideoPoster(
  url: string,
  options: Partial<PosterSettings> & { onOutcome?(outcome: PosterOutcome): void } = {},
): Promise<string | null> {
  const { outcome, poster } = await withHiddenVideo(url, 'metadata', (video) =>
    findPoster(video, { ...DEFAULTS, ...options }),
  ).catch((): PosterResult => ({ outcome: 'error', poster: null }));

  options.onOutcome?.(outcome);
  return poster;
}
