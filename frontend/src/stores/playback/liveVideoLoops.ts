import { isVideoSlide, type LiveSlide } from '@shared/frames/liveSlide';
import { slideVideoLoops } from '@shared/media/videoLoops';
import { type GroupLoopState, useGroupLoopStore } from '@/stores/timeline/view/groupLoopStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { libraryItemOf } from './renditions';

/** Whether a video slide starts over at its end by itself. */
export function videoSlideLoops(slide: Pick<LiveSlide, 'loopVideo' | 'relPath'>): boolean {
  return slideVideoLoops(slide, libraryItemOf(slide.relPath));
}

/** The same for the one on air, in which a loop of slides that waits for it has the last word. */
export function liveVideoLoops(
  slide: LiveSlide,
  { videoRepeats }: Pick<GroupLoopState, 'videoRepeats'> = useGroupLoopStore.getState(),
): boolean {
  return videoRepeats ?? videoSlideLoops(slide);
}

/** Nothing when the slide on air is no video of this file. */
export function useLiveVideoLoops(source: string | undefined): boolean | undefined {
  const videoRepeats = useGroupLoopStore((state) => state.videoRepeats);

  return useUnifiedStore(({ live: { current } }) =>
    current && isVideoSlide(current) && current.relPath === source
      ? liveVideoLoops(current, { videoRepeats })
      : undefined,
  );
}
