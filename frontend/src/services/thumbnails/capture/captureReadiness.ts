import { sleep } from '@shared/utils/sleep';
import { withTimeout } from '@shared/utils/withTimeout';
import { waitForEvent } from '@/utils/playback/waitForEvent';

const FRAMES_LIMIT_MS = 3000;
const MOST_PASSES = 8;
const FIRST_PICTURE_GRACE_MS = 150;
const LEAST_DECODE_TIME_MS = 250;

const sourceOf = (image: HTMLImageElement) => image.currentSrc || image.getAttribute('src');

/**
 * Waits until the page as it is now has been handed to the screen, which is what a capture copies. That is
 * certain in the third frame. Rejects when frames stay away, since the copy would show something earlier.
 */
export async function waitUntilDrawn(): Promise<void> {
  const nextFrame = () => new Promise(requestAnimationFrame);
  const message = 'waitForRender: the window is given no frames, refusing to capture an earlier picture';

  await withTimeout(nextFrame().then(nextFrame).then(nextFrame), FRAMES_LIMIT_MS, { message });
}

function hasImageSource(image: HTMLImageElement): boolean {
  return Boolean(sourceOf(image));
}

function isBrokenImage(image: HTMLImageElement): boolean {
  return hasImageSource(image) && image.complete && image.naturalWidth === 0;
}

/** Answers whether the picture has failed. One that is only slow has not. */
export async function waitForImageLoad(image: HTMLImageElement, limitMs: number): Promise<boolean> {
  if (!image.complete) await waitForEvent(image, ['load', 'error'], limitMs);
  return isBrokenImage(image);
}

function refuseIfAny(images: HTMLImageElement[], reason: string): void {
  if (images.length > 0) throw new Error(`waitForRender: ${reason}: ${images.map(sourceOf).join(', ')}`);
}

/** Waits for every picture under the root, those that appear meanwhile too. Throws rather than leave a blank spot. */
export async function waitForImages(root: ParentNode, budgetMs: number): Promise<void> {
  const deadline = Date.now() + budgetMs;
  const timeLeft = () => Math.max(0, deadline - Date.now());
  const images = () => [...root.querySelectorAll('img')];

  if (images().length === 0) await sleep(Math.min(FIRST_PICTURE_GRACE_MS, timeLeft()));

  for (
    let pass = 0;
    pass < MOST_PASSES && timeLeft() > 0 && images().some((image) => !image.complete);
    pass += 1
  ) {
    await Promise.all(images().map((image) => waitForImageLoad(image, timeLeft())));
  }

  const decoded = Promise.allSettled(images().map((image) => image.decode()));
  await Promise.race([decoded, sleep(Math.max(timeLeft(), LEAST_DECODE_TIME_MS))]);

  refuseIfAny(images().filter(isBrokenImage), 'image(s) failed to load, refusing to capture a blank frame');
  refuseIfAny(
    images().filter((image) => hasImageSource(image) && !image.complete),
    'timed out waiting for image(s) to load, refusing to capture without background',
  );
}
