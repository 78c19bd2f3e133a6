/*
 * Exchanges the playing front video for a copy in another rendition, without a jump in time.
 * `swapRendition` stages a copy and hands it to `continueIn`, which seeks, starts and settles it
 * before fading it in. It tries again every second until a swap succeeds, three attempts have
 * failed or the signal aborts.
 */
import { sleep } from '@shared/utils/sleep';
import { whenVideoPlaybackSettles } from '@/services/playback/mediaReadiness';
import { createRendererLogger } from '@/utils/logger';
import type { Rendition } from '@/utils/playback/videoSurface';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import type { BackgroundCopy, BackgroundSlots } from './BackgroundSlots';
import { canPlayOn, findVideoIn, hasRoomForCopy } from './stagedVideo';

const MAX_ATTEMPTS = 3;
const RETRY_MS = 1000;
const SETTLE_MS = 2000;
const FADE_MS = 200;

/** About as long as the copy needs to start. */
const SEEK_AHEAD_SECONDS = 0.15;
const MIN_SECONDS_LEFT = 0.35;

const logger = createRendererLogger('POB:RenditionSwap');

interface Swap {
  surface: string;
  from: Rendition;
  to: Rendition;
}

/** "postponed" does not use up an attempt. */
type Attempt = 'swapped' | 'failed' | 'postponed';

/** Replaces the front video by its other rendition, continuing from the same moment. */
export async function swapRendition(slots: BackgroundSlots, swap: Swap, signal: AbortSignal): Promise<void> {
  let failures = 0;

  while (!signal.aborted && failures < MAX_ATTEMPTS) {
    // Asked for anew in every round, as another video may have come to the front during the wait.
    const front = slots.frontVideo();
    const isPlayingOn = front && !front.paused && hasTimeLeft(front);
    const copy =
      isPlayingOn && hasRoomForCopy() && slots.stageCopy({ rendition: swap.to, groupSuffix: ':rendition' });

    if (copy) {
      signal.addEventListener('abort', copy.release);
      const attempt = await continueIn(copy, front, swap);
      if (attempt === 'swapped') return;

      copy.release();
      // Rounds without a copy and postponed attempts are not counted, so they can go on until the
      // signal aborts.
      if (attempt === 'failed') failures++;
    }
    await sleep(RETRY_MS);
  }
}

/**
 * An unknown duration is NaN, which makes the comparison false, so no swap starts before the
 * metadata is there.
 */
function hasTimeLeft({ duration, currentTime }: HTMLVideoElement): boolean {
  return duration - currentTime >= MIN_SECONDS_LEFT;
}

async function continueIn(copy: BackgroundCopy, front: HTMLVideoElement, swap: Swap): Promise<Attempt> {
  const staged = await findVideoIn(copy.element);
  if (!staged) return 'failed';

  try {
    // With the front at 12 seconds the copy starts at 12.15, since the front plays on meanwhile.
    staged.currentTime = front.currentTime + SEEK_AHEAD_SECONDS;
    await staged.play();
  } catch (error) {
    logger.warn('Rendition swap could not start the staged element', { surface: swap.surface, error });
    return 'failed';
  }

  await new Promise<void>((resolve) => whenVideoPlaybackSettles(staged, resolve, SETTLE_MS));
  // Comes before the check for data, so that a copy no longer staged or a front near its end does
  // not count as a failure.
  if (!copy.isStaged() || !hasTimeLeft(front)) return 'postponed';

  if (!canPlayOn(staged)) {
    const message = 'Rendition swap gave up waiting for the staged element';
    logger.throttle(`swap-timeout:${swap.surface}`, 60_000, 'warn', message, swap);
    emitTelemetry({ kind: 'media.rendition.swap_timeout', v: 1, props: swap });
    return 'failed';
  }

  // Read before the fade, so the ratio describes the replaced video up to that point.
  const { droppedVideoFrames, totalVideoFrames } = front.getVideoPlaybackQuality();
  if (!(await copy.fadeIn(FADE_MS))) return 'postponed';

  const droppedRatio = droppedVideoFrames / Math.max(1, totalVideoFrames);
  emitTelemetry({
    kind: 'media.rendition.swapped',
    v: 1,
    props: { ...swap, droppedRatio, encoderOfMaster: null },
  });
  return 'swapped';
}
