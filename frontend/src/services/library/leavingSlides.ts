import { anyOutputLive } from '@/stores/live/liveSelectors';
import { navigationSettled } from '@/stores/timeline/presentNavigationItem';
import { runWithoutTimelineHistory } from '@/stores/timelineHistory';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { PlacedGroup } from '@/utils/library/editPlacedGroup';

/** Slides that are gone from their song or deck but not from the screens, each with the service's version that kept it. */
const leaving = new Map<string, number>();
/** The same for those that have left. An undo of a later edit brings them back too, and must not. */
const gone = new Map<string, number>();

const slideOnScreens = (state: UnifiedState) => (anyOutputLive(state) ? state.live.current?.id : undefined);

/** Removes each of those slides once it has left the screens. Answers the function that stops it. */
export function watchLeavingSlides(): () => void {
  const subscriptions = [
    useUnifiedStore.subscribe(slideOnScreens, () => void removeLeavingSlides()),
    // An undo of the edit lowers the version, and wants the slide back too.
    useUnifiedStore.subscribe(
      ({ timeline }) => timeline._version,
      (version, before) => {
        for (const ids of [leaving, gone])
          for (const [id, keptAt] of ids) if (version < keptAt) ids.delete(id);
        if (version < before) void removeGoneSlides();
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
  if (!live || !oldIds.includes(live.id) || newIds.includes(live.id)) return placed;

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

  for (const id of left) {
    gone.set(id, leaving.get(id) ?? 0);
    leaving.delete(id);
  }
  // It belongs to the edit, so the next undo takes back what the operator did last.
  runWithoutTimelineHistory(() => state.timeline.removeMultiple(left));
}

async function removeGoneSlides(): Promise<void> {
  const { slides } = useUnifiedStore.getState().timeline;
  for (const [id, keptAt] of gone) if (slides.has(id)) leaving.set(id, keptAt);
  await removeLeavingSlides();
}
