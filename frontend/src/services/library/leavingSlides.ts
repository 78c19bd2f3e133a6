import { anyOutputLive } from '@/stores/live/liveSelectors';
import { navigationSettled } from '@/stores/timeline/presentNavigationItem';
import { runWithoutTimelineHistory } from '@/stores/timelineHistory';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { PlacedGroup } from '@/utils/library/editPlacedGroup';

/** Slides that are gone from their song or deck but not from the screens, each with the service's version that kept it. */
const leaving = new Map<string, number>();

const slideOnScreens = (state: UnifiedState) => (anyOutputLive(state) ? state.live.current?.id : undefined);

/** Removes each of those slides once it has left the screens. Answers the function that stops it. */
export function watchLeavingSlides(): () => void {
  const subscriptions = [
    useUnifiedStore.subscribe(slideOnScreens, () => void removeLeavingSlides()),
    // An undo of the edit lowers the version, and wants the slide back too.
    useUnifiedStore.subscribe(
      ({ timeline }) => timeline._version,
      (version) => {
        for (const [id, keptAt] of leaving) if (version < keptAt) leaving.delete(id);
      },
    ),
  ];

  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

/** A slide that is gone from its song or deck keeps its place in the service until it has left the screens. */
export function keepLiveSlide(placed: PlacedGroup): PlacedGroup {
  const state = useUnifiedStore.getState();
  const { slides, groups, _version } = state.timeline;
  // A slide that was written anew is in its song or deck again.
  for (const child of placed.children) if (child !== slides.get(child.id)) leaving.delete(child.id);

  const live = slides.get(slideOnScreens(state) ?? '');
  const oldIds = groups.get(placed.group.id)?.childIds ?? [];
  const newIds = placed.group.childIds;
  if (!live || !oldIds.includes(live.id)) return placed;
  if (newIds.includes(live.id)) {
    // Only a slide that the song or deck has again is written anew.
    if (!placed.children.includes(live)) leaving.delete(live.id);
    return placed;
  }

  leaving.set(live.id, _version + 1);
  // Slides before it may have come or gone too, and "next" must go on with the one that follows it.
  const previous = oldIds.slice(0, oldIds.indexOf(live.id)).findLast((id) => newIds.includes(id));
  const position = previous ? newIds.indexOf(previous) + 1 : 0;
  const childIds = newIds.toSpliced(position, 0, live.id);
  return { group: { ...placed.group, childIds }, children: placed.children.toSpliced(position, 0, live) };
}

export async function removeLeavingSlides({ isQuitting = false } = {}): Promise<void> {
  await navigationSettled();
  const state = useUnifiedStore.getState();
  const liveId = isQuitting ? undefined : slideOnScreens(state);
  const left = [...leaving.keys()].filter((id) => id !== liveId);
  if (left.length === 0) return;

  for (const id of left) leaving.delete(id);
  // It belongs to the edit, so the next undo takes back what the operator did last.
  runWithoutTimelineHistory(() => state.timeline.removeMultiple(left));
}
