import { listenTo } from '@/utils/playback/listenTo';
import type { BackgroundCopy, BackgroundSlots } from './BackgroundSlots';
import { canPlayOn, findVideoIn, hasRoomForCopy } from './stagedVideo';

/** How long the copy has to get going before the fade. */
const STAGING_LEAD_SECONDS = 0.5;

let copyCount = 0;

interface SeamPlan {
  phase: 'idle' | 'staging' | 'fade';
  secondsToNextPhase?: number;
}

export function planLoopSeam(
  { loop, duration, currentTime }: Pick<HTMLVideoElement, 'loop' | 'duration' | 'currentTime'>,
  fadeSeconds: number,
): SeamPlan {
  if (!loop || !Number.isFinite(duration) || duration <= fadeSeconds + 1) return { phase: 'idle' };

  const untilFade = duration - fadeSeconds - currentTime;
  if (untilFade <= 0) return { phase: 'fade' };

  return untilFade <= STAGING_LEAD_SECONDS
    ? { phase: 'staging', secondsToNextPhase: untilFade }
    : { phase: 'idle', secondsToNextPhase: untilFade - STAGING_LEAD_SECONDS };
}

/**
 * Hides a looping background's jump from its last frame to its first, by fading into a copy that was
 * started shortly before the end. When the copy is not ready in time, the video just loops by itself.
 */
export function hideLoopSeam(
  slots: Pick<BackgroundSlots, 'stageCopy'>,
  video: HTMLVideoElement,
  fadeMs: number,
): () => void {
  let copy: BackgroundCopy | null = null;
  let drawnCopy: BackgroundCopy | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** On a busy computer a copy may have its data long before its first frame, and a fade would end in black. */
  async function stageCopy() {
    const staged = slots.stageCopy({ groupSuffix: `:loop${++copyCount}` });
    copy = staged;

    const copyVideo = staged && (await findVideoIn(staged.element));
    // The second frame is only taken once the first has reached the screen.
    copyVideo?.requestVideoFrameCallback(() =>
      copyVideo.requestVideoFrameCallback(() => {
        drawnCopy = staged;
      }),
    );
  }

  function check() {
    const { phase, secondsToNextPhase } = planLoopSeam(video, fadeMs / 1000);

    if (phase === 'staging' && !video.paused) {
      if (!copy && hasRoomForCopy()) void stageCopy();
    } else if (copy) {
      const copyVideo = copy.element.querySelector('video');
      if (phase === 'fade' && copy === drawnCopy && copyVideo && canPlayOn(copyVideo)) copy.fadeIn(fadeMs);
      else copy.release();
      copy = null;
    }

    // Time updates come only four times a second, which is too coarse to start a short fade.
    clearTimeout(timer);
    if (secondsToNextPhase !== undefined && !video.paused) {
      timer = setTimeout(check, (secondsToNextPhase / video.playbackRate) * 1000);
    }
  }

  const stopListening = listenTo(video, { timeupdate: check, pause: check });

  return () => {
    stopListening();
    clearTimeout(timer);
    copy?.release();
  };
}
