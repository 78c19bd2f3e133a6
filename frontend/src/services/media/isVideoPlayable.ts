import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { mediaUrlOf } from '@/services/playback/mediaPaths';

const PROBE_TIMEOUT_MS = 15_000;

/** False only when the player refuses the file. One that is merely slow to open counts as playable. */
export function isVideoPlayable(relPath: string): Promise<boolean> {
  const video = document.createElement('video');

  return new Promise((resolve) => {
    const timer = setTimeout(() => finish(true), PROBE_TIMEOUT_MS);

    function finish(isPlayable: boolean): void {
      clearTimeout(timer);
      video.onloadeddata = null;
      video.onerror = null;
      video.removeAttribute('src');
      video.load();
      resolve(isPlayable);
    }

    // A file whose sound can be decoded but not its picture loads without an error, and has no size.
    video.onloadeddata = () => finish(video.videoWidth > 0);
    video.onerror = () => finish(video.error?.code === MediaError.MEDIA_ERR_NETWORK);
    video.muted = true;
    video.preload = 'auto';
    video.src = toLoadableUrl(mediaUrlOf(relPath));
  });
}
