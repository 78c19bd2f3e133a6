import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { createRendererLogger } from '@/utils/logger';
import { disposeMediaElement, type MediaElement } from '@/utils/playback/mediaElements';
import { pathForLog } from '@/utils/playback/mediaPaths';
import { waitForEvent } from '@/utils/playback/waitForEvent';

export interface ElementLoadOptions {
  priority: number;
  muted?: boolean;
  autoPlay?: boolean;
  /** The window that will show the element: a video that is moved to another one loads all over again. */
  ownerDocument?: Document;
}

const LOAD_TIME_LIMIT_MS = 15_000;
/** A video that is out of sight may never be given a frame to present. */
const FIRST_FRAME_LIMIT_MS = 50;
const OUT_OF_SIGHT =
  'position:fixed;left:-99999px;top:-99999px;width:1px;height:1px;opacity:0;pointer-events:none;z-index:-99999;visibility:hidden';

const logger = createRendererLogger('MediaLoader');

/** Points the element at the address and waits for `readyEvent`. A failed element is disposed of. */
async function load(element: MediaElement, url: string, readyEvent: 'canplay' | 'load'): Promise<void> {
  const outcome = waitForEvent(element, [readyEvent, 'error'], LOAD_TIME_LIMIT_MS);
  element.crossOrigin = 'anonymous';
  element.src = toLoadableUrl(url);
  if ((await outcome) === readyEvent) return;

  disposeMediaElement(element);
  throw new Error(`Could not load ${pathForLog(url)}`);
}

export async function loadVideoElement(url: string, options: ElementLoadOptions): Promise<HTMLVideoElement> {
  const { muted = true, autoPlay = true, ownerDocument = document } = options;
  const video = ownerDocument.createElement('video');

  Object.assign(video, { muted, autoplay: autoPlay, playsInline: true, preload: 'auto' });
  video.style.cssText = OUT_OF_SIGHT;
  video.dataset.preloading = 'loading';
  ownerDocument.body.append(video);

  await load(video, url, 'canplay');
  await new Promise((resolve) => {
    video.requestVideoFrameCallback?.(resolve);
    setTimeout(resolve, FIRST_FRAME_LIMIT_MS);
  });
  video.dataset.preloading = 'ready';
  return video;
}

export async function loadImageElement(url: string): Promise<HTMLImageElement> {
  const image = document.createElement('img');

  await load(image, url, 'load');
  await image
    .decode()
    .catch(() => logger.warn(`Image decode() failed (proceeding anyway): ${pathForLog(url)}`));
  return image;
}
