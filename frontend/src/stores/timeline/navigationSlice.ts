import { createRendererLogger } from '@/utils/logger';
import {
  headerKey,
  type NavigationKey,
  parseGapKey,
  presentKeyOfSlide,
  slideIdOfKey,
} from '@/utils/timeline/navigation/keys';
import { NOTHING_WAITS, type Place, type Waiting } from '@/utils/timeline/navigation/place';
import {
  findPresentableByKey,
  type Presentable,
  type PresentableProjection,
  projectPresentables,
} from '@/utils/timeline/navigation/projection';
import { keyAfterRegrouping, rebaseCurrentKey } from '@/utils/timeline/navigation/rebase';
import { keyAfterChildrenReplaced, type TimelineRecords } from '@/utils/timeline/navigation/replacedChildren';
import { slicePatcher } from '../slicePatcher';
import { registerSliceReset } from '../sliceResets';
import type { GetState, SetState, UnifiedState } from '../unifiedState';
import { createMoveActions, type MoveActions } from './actions/moveActions';
import type { InteractionMethod } from './interactionMethod';
import { selectLiveCard } from './view/liveCard';

const log = createRendererLogger('timelineNavigation');

interface NavigationFields extends Place {
  /** Null until it is first built. */
  projection: PresentableProjection | null;
  userExpandedGroups: ReadonlySet<string>;
  lastInteractionMethod: InteractionMethod;
  /** Whether stepping out of a group closes it. */
  autoCollapseEnabled: boolean;
  /** Set while a step opens a group on its way to `expansionTarget`. */
  expandingGroupId: string | null;
  expansionTarget: NavigationKey | null;
}

export interface NavigationSlice extends NavigationFields, MoveActions {
  setCurrentKey(key: NavigationKey | null): void;
  /** Moves to an item without showing it, for "next" to show. The item on the screens is cued no more. */
  cueItem(itemId: string): void;
  setWaiting(waiting: Partial<Waiting>): void;
  setInteractionMethod(method: InteractionMethod): void;
  markUserExpanded(groupId: string): void;
  markUserCollapsed(groupId: string): void;
  /** Builds the projection again and leaves the current key alone. */
  updateProjection(): void;
  /** Builds the projection again and moves the current key with the change. */
  rebaseAfterTimelineChange(previous?: TimelineRecords): void;
  getCurrentItem(): Presentable | null;
  getProjection(): PresentableProjection | null;
}

const INITIAL_FIELDS: NavigationFields = {
  currentKey: null,
  ...NOTHING_WAITS,
  projection: null,
  userExpandedGroups: new Set(),
  lastInteractionMethod: 'keyboard',
  // Left open, a song that the operator stepped out of too early is one key press away.
  autoCollapseEnabled: false,
  expandingGroupId: null,
  expansionTarget: null,
};

export function createNavigationSlice(set: SetState, get: GetState): NavigationSlice {
  const patch = slicePatcher(set, 'navigation');
  registerSliceReset(() => patch(INITIAL_FIELDS));

  function project(): PresentableProjection {
    const { timelineOrder, slides, groups } = get().timeline;
    return projectPresentables(timelineOrder, slides, groups);
  }

  function rebasedKey(projection: PresentableProjection, previous?: TimelineRecords): NavigationKey | null {
    const { timeline, live, navigation } = get();
    const { currentKey, projection: before, expandingGroupId } = navigation;

    const replaced =
      previous && keyAfterChildrenReplaced(currentKey, previous, timeline, live.current?.id ?? null);
    if (replaced) return replaced;

    // Its removal left a gap, from which the next step would show it once more, or pass by what came back with it.
    const liveSlide = timeline.slides.get(live.current?.id ?? '');
    const isBack = liveSlide && previous && !previous.slides.has(liveSlide.id);
    if (isBack && (!currentKey || parseGapKey(currentKey))) return presentKeyOfSlide(liveSlide);

    // With no earlier projection, the key was restored ahead of the timeline and must survive its arrival.
    if (expandingGroupId || !before) return currentKey;
    return (
      keyAfterRegrouping(currentKey, timeline.slides) ?? rebaseCurrentKey(currentKey, before, projection)
    );
  }

  return {
    ...INITIAL_FIELDS,
    ...createMoveActions(patch, get),

    setCurrentKey: (currentKey) => patch({ currentKey }),
    setWaiting: (waiting) => patch(waiting),

    cueItem(itemId) {
      const { slides, groups } = get().timeline;
      const live = selectLiveCard(get());
      patch({ lastInteractionMethod: 'remote' });
      if (live && (live.parentId ?? live.id) === itemId) {
        patch({ currentKey: presentKeyOfSlide(live), ...NOTHING_WAITS });
        return;
      }

      const group = groups.get(itemId);
      const firstSlide = slides.get(group ? (group.childIds[0] ?? '') : itemId);
      const isShown = firstSlide && group?.isExpanded !== false;
      patch(({ replacedSlideId }) => ({
        currentKey: isShown ? presentKeyOfSlide(firstSlide) : headerKey(itemId),
        cuedItemId: itemId,
        replacedSlideId: live?.id ?? replacedSlideId,
      }));
    },

    setInteractionMethod: (lastInteractionMethod) => patch({ lastInteractionMethod }),

    markUserExpanded: (groupId) =>
      patch(({ userExpandedGroups }) => ({ userExpandedGroups: new Set(userExpandedGroups).add(groupId) })),

    markUserCollapsed: (groupId) =>
      patch(({ userExpandedGroups }) => ({
        userExpandedGroups: new Set([...userExpandedGroups].filter((id) => id !== groupId)),
      })),

    updateProjection: () => patch({ projection: project() }),

    rebaseAfterTimelineChange(previous) {
      const projection = project();
      const [from, to] = [get().navigation.currentKey, rebasedKey(projection, previous)];
      if (from !== to) log.debug('Rebased currentKey:', { from, to });
      patch({ projection, currentKey: to });
    },

    getCurrentItem() {
      const { currentKey, projection } = get().navigation;
      return currentKey && projection ? findPresentableByKey(currentKey, projection) : null;
    },

    getProjection: () => get().navigation.projection,
  };
}

/** Listens to the store for what takes the screens past the navigation: AutoPilot, a loop, or a verse from elsewhere. */
export function followScreens(state: UnifiedState, previous: UnifiedState): void {
  const { current } = state.live;
  if (current === previous.live.current || !current) return;

  const replaced = selectLiveCard(previous);
  if (replaced?.id === current.id) return;

  // AutoPilot may begin the cued song itself, and "next" must not start it again.
  const shown = selectLiveCard(state);
  if (shown && (shown.parentId ?? shown.id) === state.navigation.cuedItemId)
    state.navigation.setWaiting({ cuedItemId: null });
  const positionId = slideIdOfKey(state.navigation.currentKey);
  // Several verses that a sermon comes back to take the place of one slide.
  const isPositionReplaced = positionId !== null && positionId === state.navigation.replacedSlideId;
  if (current.id === positionId) state.navigation.setWaiting({ replacedSlideId: null });
  else if (replaced && !isPositionReplaced) state.navigation.setWaiting({ replacedSlideId: replaced.id });
}

/**
 * Listens to the store, so that the projection and the current key follow every change of the timeline,
 * whoever made it: an action, an undo or a re-merge.
 */
export function followTimeline(
  { timeline, navigation, selection }: UnifiedState,
  { timeline: previous }: UnifiedState,
): void {
  if (timeline.slides !== previous.slides || timeline.groups !== previous.groups) selection.forgetMissing();

  const holdsOthers =
    timeline.slides !== previous.slides &&
    (timeline.slides.size !== previous.slides.size ||
      [...previous.slides.keys()].some((id) => !timeline.slides.has(id)));

  if (holdsOthers || timeline.timelineOrder !== previous.timelineOrder)
    navigation.rebaseAfterTimelineChange(previous);
  else if (timeline.slides !== previous.slides || timeline.groups !== previous.groups)
    navigation.updateProjection();
}
