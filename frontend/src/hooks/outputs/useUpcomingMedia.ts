import { type RefObject, useEffect } from 'react';
import { shallow } from 'zustand/shallow';
import { onPicturesReleased } from '@/services/outputs/readiness/pictureMemory';
import { preloadUpcomingMedia } from '@/services/outputs/readiness/upcomingMedia';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { Rendition } from '@/utils/playback/videoSurface';
import { joinsBarrier, type Surface } from './surfaceContext';

/** Loading ahead must not compete with the slide change that set it off. */
const SETTLE_MS = 500;

/** Keeps the next slides' media loaded in an output window, so that they show without a wait. */
export function useUpcomingMedia(
  rootRef: RefObject<HTMLElement | null>,
  surface: Surface,
  rendition: Rendition,
): void {
  const { role, groupId } = surface;
  const isOutput = joinsBarrier(surface);

  useEffect(() => {
    const ownerDocument = rootRef.current?.ownerDocument;
    if (!isOutput || !ownerDocument) return;

    let release: (() => void) | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;

    const lookAhead = () => {
      // What is still wanted must not be let go of in between.
      const releasePassed = release;
      release = preloadUpcomingMedia({ role, groupId, rendition, ownerDocument });
      releasePassed?.();
    };
    const lookAheadSoon = () => {
      clearTimeout(timer);
      timer = setTimeout(lookAhead, SETTLE_MS);
    };
    lookAheadSoon();

    const unsubscribe = useUnifiedStore.subscribe(
      ({ live, timeline }) => [live.current?.id, timeline.timelineOrder, timeline.groups, timeline.slides],
      lookAheadSoon,
      { equalityFn: shallow },
    );
    const stopAwaitingRelease = onPicturesReleased(lookAhead);

    return () => {
      unsubscribe();
      stopAwaitingRelease();
      clearTimeout(timer);
      release?.();
    };
  }, [rootRef, isOutput, role, groupId, rendition]);
}
