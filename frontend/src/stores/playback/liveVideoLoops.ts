import { isVideoSlide, type LiveSlide } from '@shared/frames/liveSlide';
import { slideVideoLoops } from '@shared/media/videoLoops';
import { useState } from 'react';
import { useGroupLoopStore } from '@/stores/timeline/view/groupLoopStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { nextIndexAfter, waitsForVideos } from '@/utils/timeline/groups/loopOrder';
import { libraryItemOf } from './renditions';

/** Whether a video slide starts over at its end by itself. */
export function videoSlideLoops(slide: Pick<LiveSlide, 'loopVideo' | 'relPath'>): boolean {
  return slideVideoLoops(slide, libraryItemOf(slide.relPath));
}

/** The same for the one on air, in which a loop of slides that waits for it has the last word. */
export function liveVideoLoops(slide: LiveSlide): boolean {
  return loopRepeats(slide) ?? videoSlideLoops(slide);
}

/** The loop's next slide comes at its end, so its beginning must not show again. Alone, it is the next slide. */
function loopRepeats({ id = '' }: LiveSlide): boolean | undefined {
  const { activeGroupId, playbackState } = useGroupLoopStore.getState();
  const group = useUnifiedStore.getState().timeline.groups.get(activeGroupId ?? '');
  const index = group?.childIds.indexOf(id) ?? -1;
  if (!group || index < 0 || playbackState !== 'playing' || !waitsForVideos(group)) return;

  return nextIndexAfter(index, group) === index;
}

/**
 * Nothing when the file has not been on air as a slide. What fades out goes on as it was, or a clip that plays once would
 * show its beginning again.
 */
export function useLiveVideoLoops(source: string | undefined): boolean | undefined {
  // The answer changes with the loop, too.
  useGroupLoopStore(({ activeGroupId, playbackState }) => playbackState === 'playing' && activeGroupId);
  const loops = useUnifiedStore(({ live: { current } }) =>
    current && isVideoSlide(current) && current.relPath === source ? liveVideoLoops(current) : undefined,
  );

  const [last, setLast] = useState({ source, loops });
  if (last.source !== source || (loops !== undefined && loops !== last.loops)) setLast({ source, loops });
  return loops ?? (last.source === source ? last.loops : undefined);
}
