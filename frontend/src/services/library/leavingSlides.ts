import type { SlideV3 } from '@shared/timeline/slide';
import { anyOutputLive } from '@/stores/live/liveSelectors';
import { navigationSettled } from '@/stores/timeline/presentNavigationItem';
import {
  type Companion,
  joinNewestStep,
  runWithoutTimelineHistory,
  useTimelineHistory,
} from '@/stores/timelineHistory';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { PlacedGroup } from '@/utils/library/editPlacedGroup';

/** Slides that their song or deck lost while they were on the screens. An undo and a redo of that edit change it too. */
let lost: ReadonlySet<string> = new Set();
/** Those of them that have left the service. Undoing or redoing another edit brings them back, and must not. */
const gone = new Set<string>();

const slideOnScreens = (state: UnifiedState) => (anyOutputLive(state) ? state.live.current?.id : undefined);

/** Removes each of those slides once it has left the screens. Answers the function that stops it. */
export function watchLeavingSlides(): () => void {
  const subscriptions = [
    useUnifiedStore.subscribe(slideOnScreens, () => void removeLeavingSlides()),
    useTimelineHistory.subscribe(({ futureStates }, before) => {
      if (futureStates.length === before.futureStates.length) return;
      gone.clear();
      void removeLeavingSlides();
    }),
  ];

  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

/**
 * A slide that is gone from its song or deck keeps its place in the service until it has left the screens. Call `noteLost`
 * right after the groups are written.
 */
export function keepLiveSlide(edited: readonly PlacedGroup[]) {
  const state = useUnifiedStore.getState();
  const { slides, groups } = state.timeline;
  const live = slides.get(slideOnScreens(state) ?? '');

  // A slide that was written anew is in its song or deck again.
  const isAnew = (child: SlideV3) => child !== slides.get(child.id);
  const anew = new Set(edited.flatMap(({ children }) => children.filter(isAnew).map(({ id }) => id)));
  const lostNow = new Set([...lost].filter((id) => !anew.has(id)));

  const kept = edited.map((placed) => {
    const oldIds = groups.get(placed.group.id)?.childIds ?? [];
    const newIds = placed.group.childIds;
    if (!live || !oldIds.includes(live.id) || newIds.includes(live.id)) return placed;

    lostNow.add(live.id);
    gone.delete(live.id);
    // Slides before it may have come or gone too, and "next" must go on with the one that follows it.
    const previous = oldIds.slice(0, oldIds.indexOf(live.id)).findLast((id) => newIds.includes(id));
    const position = previous ? newIds.indexOf(previous) + 1 : 0;
    const childIds = newIds.toSpliced(position, 0, live.id);
    return { group: { ...placed.group, childIds }, children: placed.children.toSpliced(position, 0, live) };
  });

  return {
    kept,
    noteLost() {
      joinNewestStep(lostStep(lost, lostNow));
      lost = lostNow;
    },
  };
}

function lostStep(before: ReadonlySet<string>, now: ReadonlySet<string>): Companion {
  return () => {
    lost = before;
    return lostStep(now, before);
  };
}

export async function removeLeavingSlides({ isQuitting = false } = {}): Promise<void> {
  await navigationSettled();
  const state = useUnifiedStore.getState();
  const liveId = isQuitting ? undefined : slideOnScreens(state);
  const left = [...lost].filter((id) => id !== liveId && !gone.has(id));
  if (left.length === 0) return;

  for (const id of left) gone.add(id);
  // It belongs to the edit, so the next undo takes back what the operator did last.
  runWithoutTimelineHistory(() => state.timeline.removeMultiple(left));
}
