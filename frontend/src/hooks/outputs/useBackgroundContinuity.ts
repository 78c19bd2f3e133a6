import { useEffect } from 'react';
import type { BackgroundSlots, Slot } from '@/services/outputs/background/BackgroundSlots';
import { isSlideVideo } from '@/services/outputs/background/backdrop';
import { hideLoopSeam } from '@/services/outputs/background/loopSeam';
import { swapRendition } from '@/services/outputs/background/renditionSwap';
import { effectiveBackgroundCrossfadeMs, useTransitionsStore } from '@/stores/live/transitionsStore';
import { mediaAddressForSurface } from '@/stores/playback/renditions';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { Rendition } from '@/utils/playback/videoSurface';

/** Keeps the front slot's video seamless: over the end of its loop, and through a change of rendition. */
export function useBackgroundContinuity(
  slots: BackgroundSlots,
  front: Slot | null,
  surface: string,
  to: Rendition,
): void {
  const fadeMs = useTransitionsStore(effectiveBackgroundCrossfadeMs);
  const source = front?.backdrop.node?.videoSrc;
  const from = front?.rendition;

  // A slide's own video has sound, whose start a seam would cut off.
  const loopingSlotId = source && !isSlideVideo(front.backdrop) ? front.id : null;

  useEffect(() => {
    const video = slots.frontVideo();
    if (loopingSlotId !== null && video && fadeMs > 0) return hideLoopSeam(slots, video, fadeMs);
  }, [slots, loopingSlotId, fadeMs]);

  // Read from the store, because a video's proxy may be made while the video is playing.
  const isOtherFile = useUnifiedStore(() => {
    const addressOf = (rendition?: Rendition) =>
      source && mediaAddressForSurface(source, { kind: 'output', rendition });
    return addressOf(from) !== addressOf(to);
  });

  useEffect(() => {
    if (!source || !from || !isOtherFile) return;

    const swapping = new AbortController();
    swapRendition(slots, { surface, from, to }, swapping.signal);
    return () => swapping.abort();
  }, [slots, surface, source, from, to, isOtherFile]);
}
