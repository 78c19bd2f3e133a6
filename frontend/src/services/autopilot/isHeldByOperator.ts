import { isVideoSlide } from '@shared/frames/liveSlide';
import { liveVideoLoops } from '@/stores/playback/liveVideoLoops';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const HOLD_MS = 5000;

/** Or waits to, on cleared screens. One that loops has no end to wait for. */
function isClipPlaying(): boolean {
  const { current } = useUnifiedStore.getState().live;
  if (!current?.relPath || !isVideoSlide(current) || liveVideoLoops(current)) return false;
  const videos = useVideoControlStore.getState();
  return videos.isHeld || videos.isClipPlaying(current.relPath);
}

/**
 * For a moment after the operator has picked a slide, no voice takes it off the screens, nor a clip before its end: what is
 * spoken or sung in it is heard too. Only what the operator has asked for since then may, at the time `askedAt`.
 */
export function isHeldByOperator(askedAt?: number): boolean {
  const { picked } = useUnifiedStore.getState().live;
  const isJustPicked =
    picked !== null && picked.at > (askedAt ?? -Infinity) && performance.now() - picked.at < HOLD_MS;
  return isJustPicked || (askedAt === undefined && isClipPlaying());
}
