import type { CaptureRequest } from '@shared/thumbnails/capture';
import { sleep } from '@shared/utils/sleep';
import { withTimeout } from '@shared/utils/withTimeout';
import { waitForImages, waitTwoFrames } from '@/renderer/capture/captureReadiness';
import { fontVariantsOfText, loadFont } from '@/renderer/fonts/fontLoader';
import { resolveRoleText } from '@/renderer/text/roleText';

// Together they stay below the time that the main process allows for a still.
const FONTS_LIMIT_MS = 2000;
const IMAGES_LIMIT_MS = 3000;
const LATE_IMAGES_LIMIT_MS = 1000;
const SETTLE_MS = 50;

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

/** Resolves once the stage has been painted in full. A slow font is let go; a picture that fails is not. */
export async function waitForRender(stage: HTMLElement, request: CaptureRequest): Promise<void> {
  await withTimeout(loadFonts(request), FONTS_LIMIT_MS, { fallback: undefined });
  await waitForPictures(stage, IMAGES_LIMIT_MS);
  await sleep(SETTLE_MS);

  // A picture that has just failed or been placed is drawn again by then.
  await waitForPictures(stage, LATE_IMAGES_LIMIT_MS);
  await waitTwoFrames();
}
