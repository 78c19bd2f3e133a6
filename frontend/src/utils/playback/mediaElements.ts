import { isRecord } from '@shared/utils/isRecord';
import { createRendererLogger } from '@/utils/logger';

export type MediaElement = HTMLVideoElement | HTMLImageElement;

export const HAVE_CURRENT_DATA = 2;
export const HAVE_ENOUGH_DATA = 4;

const logger = createRendererLogger('Video');

/** Elements of output windows belong to other realms, where `instanceof` fails. */
export function isVideoElement(element: Element | null | undefined): element is HTMLVideoElement {
  return element?.tagName === 'VIDEO';
}

/** Not while the operator has cleared it from its screen. The browser then hardly paints a video, so that nothing may wait for it. */
export function canBeSeen(element: Element): boolean {
  return element.checkVisibility?.({ opacityProperty: true }) !== false;
}

/** Makes an element give up its decoder and its memory now, not when it is collected. */
export function disposeMediaElement(element: MediaElement): void {
  element.remove();

  if (isVideoElement(element)) {
    element.removeAttribute('src');
    element.pause();
    element.load();
  } else {
    // A detached picture whose attribute is removed instead is held by its document for good.
    element.src = '';
  }
}

/** Starts a video and says whether it plays. An interrupted or forbidden start is no failure worth a line. */
export async function playVideo(video: HTMLVideoElement): Promise<boolean> {
  try {
    await video.play();
    return true;
  } catch (error) {
    const name = isRecord(error) && error.name;
    if (name !== 'AbortError' && name !== 'NotAllowedError') logger.error('Play failed:', error);
    return false;
  }
}
