import type { CaptureRequest } from '@shared/thumbnails/capture';
import { sleep } from '@shared/utils/sleep';
import { withTimeout } from '@shared/utils/withTimeout';
import { fontVariantsOfText, loadFont } from '@/utils/drawing/fonts/fontLoader';
import { resolveRoleText } from '@/utils/drawing/text/roleText';
import { waitForEvent } from '@/utils/playback/waitForEvent';
import { waitForImages, waitUntilDrawn } from '../capture/captureReadiness';

/**
 * Fonts, pictures and videos are waited for side by side, which leaves a font as long as it may really take
 * and still keeps the whole wait below the time that the main process allows for a still.
 */
const DEFAULT_LIMITS = { fontsTimeoutMs: 2000, imagesTimeoutMs: 3000, videosTimeoutMs: 3000, cssDelayMs: 50 };
const LATE_IMAGES_LIMIT_MS = 1000;

export type ReadinessLimits = typeof DEFAULT_LIMITS;

const hasFrame = (video: HTMLVideoElement) => video.readyState >= video.HAVE_CURRENT_DATA;

async function loadFonts({ presetData, content }: CaptureRequest): Promise<void> {
  const loads = presetData.nodes
    .filter((node) => node.type === 'text')
    .flatMap((node) => {
      const text = resolveRoleText(node, content);
      return fontVariantsOfText({ ...node, text }).map((variant) => loadFont(variant, text));
    });

  await Promise.all(loads);
  await document.fonts.ready;
}

async function waitForPictures(stage: HTMLElement, limitMs: number): Promise<void> {
  if (stage.querySelector('img')) await waitForImages(stage, limitMs);
}

/** Answers whether the video has failed. One that is only slow has not. */
export async function waitForVideoFrame(video: HTMLVideoElement, timeoutMs: number): Promise<boolean> {
  const isSettled = video.error || (hasFrame(video) && !video.seeking);
  if (!isSettled) await waitForEvent(video, ['loadeddata', 'seeked', 'error'], timeoutMs);

  return Boolean(video.error);
}

async function waitForVideos(stage: HTMLElement, timeoutMs: number): Promise<void> {
  const sources = await Promise.all(
    [...stage.querySelectorAll('video')].map(async (video) => {
      const hasFailed = await waitForVideoFrame(video, timeoutMs);
      return hasFailed || !hasFrame(video) ? [video.currentSrc || video.src || '<no src>'] : [];
    }),
  );

  const missing = sources.flat().join(', ');
  if (missing) {
    throw new Error(
      `waitForRender: timed out waiting for video frame(s), refusing to capture without background: ${missing}`,
    );
  }
}

/**
 * Resolves once the stage has been painted in full. A slow font is let go; a picture that fails is not. It
 * must be called as soon as the stage is drawn: the renderer soon takes away a video that has failed.
 */
export async function waitForRender(
  stage: HTMLElement,
  request: CaptureRequest,
  options?: Partial<ReadinessLimits>,
): Promise<void> {
  const limits = { ...DEFAULT_LIMITS, ...options };

  await Promise.all([
    withTimeout(loadFonts(request), limits.fontsTimeoutMs, { fallback: undefined }),
    waitForPictures(stage, limits.imagesTimeoutMs),
    waitForVideos(stage, limits.videosTimeoutMs),
  ]);
  await sleep(limits.cssDelayMs);

  // A picture that has just failed or been placed is drawn again by then.
  await waitForPictures(stage, LATE_IMAGES_LIMIT_MS);
  await waitUntilDrawn();
}
