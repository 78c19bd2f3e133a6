import type { CaptureRequest } from '@shared/thumbnails/capture';
import { sleep } from '@shared/utils/sleep';
import { withTimeout } from '@shared/utils/withTimeout';
import { captureMediaLoadError } from '@/renderer/capture/captureError';
import { waitForImages, waitTwoFrames } from '@/renderer/capture/captureReadiness';
import { fontVariantsOfText, loadFont } from '@/renderer/fonts/fontLoader';
import { resolveRoleText } from '@/renderer/text/roleText';
import { waitForEvent } from '@/utils/playback/waitForEvent';

// Together they stay below the time that the main process allows for a still.
const FONTS_LIMIT_MS = 2000;
const IMAGES_LIMIT_MS = 3000;
const LATE_IMAGES_LIMIT_MS = 1000;
const SETTLE_MS = 50;

const VIDEOS_LIMIT_MS = 5000;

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

async function waitForVideoFrame(video: HTMLVideoElement): Promise<void> {
  const hasFrame = () => video.readyState >= video.HAVE_CURRENT_DATA;
  if (!hasFrame() && !video.error) await waitForEvent(video, ['loadeddata', 'error'], VIDEOS_LIMIT_MS);

  if (video.error) throw captureMediaLoadError(video);
  if (!hasFrame()) {
    throw new Error(
      `waitForRender: timed out waiting for video frame(s), refusing to capture without background: ${video.currentSrc || video.src || '<no src>'}`,
    );
  }
}

/** Must be called as soon as the stage is drawn: the renderer soon takes away a video that has failed. */
export async function waitForVideos(stage: HTMLElement): Promise<void> {
  await Promise.all([...stage.querySelectorAll('video')].map(waitForVideoFrame));
}

/** Resolves once the stage has been painted in full. A slow font is let go; a picture that fails is not. */
export async function waitForRender(stage: HTMLElement, request: CaptureRequest): Promise<void> {
  await withTimeout(loadFonts(request), FONTS_LIMIT_MS, { fallback: undefined });
  await waitForPictures(stage, IMAGES_LIMIT_MS);
  await sleep(SETTLE_MS);

  // A picture that has just failed or been placed is drawn again by then.
  await waitForPictures(stage, LATE_IMAGES_LIMIT_MS);
  await waitTwoFrames();
}
