/*
 * Moves the current position through the timeline and presents the row it lands on. `navigate`
 * finds a target, closes the group being left, opens the target's group where needed and ends in
 * `goToKey`. That method looks the key up in the projection, updates selection and position, and
 * then presents the item. State is read anew through `get()` along the way, because opening or
 * closing a group can change the projection.
 */
import type { Operator } from '@/stores/live/operator';
import { createRendererLogger } from '@/utils/logger';
import type { NavigationKey } from '@/utils/timeline/navigation/keys';
import { NOTHING_WAITS, type Place, placeInSight, startOfStep } from '@/utils/timeline/navigation/place';
import { findPresentableByKey, firstChildRow } from '@/utils/timeline/navigation/projection';
import {
  type Direction,
  type NavigationTarget,
  type StepOptions,
  targetOf,
} from '@/utils/timeline/navigation/stepping';
import type { PatchSlice } from '../../slicePatcher';
import type { GetState } from '../../unifiedState';
import { type InteractionMethod, isOperatorsStep } from '../interactionMethod';
import type { NavigationSlice } from '../navigationSlice';
import { type NavigationResult, presentNavigationItem } from '../presentNavigationItem';
import { selectLiveCard } from '../view/liveCard';

const log = createRendererLogger('timelineNavigation');

const NOWHERE_TO_GO: Record<Direction, string> = {
  first: 'Timeline is empty',
  last: 'Timeline is empty',
  next: 'At end of timeline',
  previous: 'At beginning of timeline',
};

/**
 * `by` may be left out: `navigate` then passes `undefined` on, and the default of `goToKey` makes
 * it 'keyboard'.
 */
interface NavigateOptions extends StepOptions {
  operator?: Operator | null;
  by?: InteractionMethod;
}

export interface MoveActions {
  /** Where a step would lead, for every hand and every key. */
  targetOfStep(direction: Direction, options?: StepOptions): NavigationTarget | null;
  /** This and `goToKey` move the position at once, before they wait for the slide to reach the screens. */
  navigate(direction: Direction, options?: NavigateOptions): Promise<NavigationResult>;
  /** Presents a shown row. The child of a collapsed group is not one: open its group first. */
  goToKey(key: NavigationKey, operator?: Operator | null, by?: InteractionMethod): Promise<NavigationResult>;
}

export function createMoveActions(patch: PatchSlice<NavigationSlice>, get: GetState): MoveActions {
  async function goToKey(
    key: NavigationKey,
    operator?: Operator | null,
    by: InteractionMethod = 'keyboard',
  ): Promise<NavigationResult> {
    const { projection } = get().navigation;
    if (!projection) return { ok: false, reason: 'No projection available' };

    // The lookup comes before any change, so an unknown key leaves the selection and the position
    // untouched.
    const item = findPresentableByKey(key, projection);
    if (!item) {
      log.warn('goToKey: Key not found:', key);
      return { ok: false, reason: 'Key not found in projection' };
    }

    get().selection.selectShown(item.slideId, isOperatorsStep(by));
    // The position is patched before the presentation starts, so a second step made during the
    // wait sets out from the new row. `NOTHING_WAITS` is spread in the same patch and clears what
    // was waiting for an earlier step.
    patch({ currentKey: key, lastInteractionMethod: by, ...NOTHING_WAITS });
    return presentNavigationItem(key, item, operator);
  }

  function collapseGroupLeftFor(target: NavigationTarget): void {
    const { autoCollapseEnabled, userExpandedGroups, lastInteractionMethod, getCurrentItem } =
      get().navigation;
    const row = getCurrentItem();
    // Leaves the group open when automatic collapsing is off, when the current row is no group
    // child, or when the target lies in the same group. Going from a child of A to another child
    // of A changes nothing, while going to a row of B lets A close.
    if (!autoCollapseEnabled || !row?.isChild || !row.groupId || row.groupId === target.item.groupId) return;

    // Both conditions are needed. `lastInteractionMethod` still describes the previous move, since
    // `goToKey` overwrites it later. A group the user opened therefore stays open after a mouse
    // move, but closes if the previous move came from the keyboard.
    const heldOpen = userExpandedGroups.has(row.groupId) && lastInteractionMethod === 'mouse';
    if (!heldOpen) get().timeline.collapseGroup(row.groupId);
  }

  /** Opens the target's group when it must, and answers the key of the row to present. */
  function reveal({ key, needsExpand }: NavigationTarget): NavigationKey {
    if (!needsExpand) return key;

    // The two marks are there while `expandGroup` runs, so code reacting to the opening can tell
    // which row is being headed for. The `finally` clears them even if the opening throws.
    patch({ expandingGroupId: needsExpand.groupId, expansionTarget: key });
    try {
      get().timeline.expandGroup(needsExpand.groupId);
    } finally {
      patch({ expandingGroupId: null, expansionTarget: null });
    }

    // The projection is read again because the one from before the opening lacks the group's
    // children. If the wanted key is still missing, the group's first child row takes its place;
    // with no such row the key is returned as it is, and `goToKey` reports it as not found.
    const { projection } = get().navigation;
    if (!projection || projection.keyToIndex.has(key)) return key;
    return firstChildRow(needsExpand.groupId, projection)?.key ?? key;
  }

  // Without a projection this answers `null`, as it does when the step leads nowhere; `navigate`
  // tells the two apart for its message.
  function targetFrom(place: Place, direction: Direction, options: StepOptions): NavigationTarget | null {
    const { navigation, timeline } = get();
    const start = startOfStep(direction, place, timeline, selectLiveCard(get())?.id);
    return (
      navigation.projection && targetOf(direction, start, navigation.projection, timeline.groups, options)
    );
  }

  return {
    goToKey,

    targetOfStep: (direction, options = {}) => targetFrom(get().navigation, direction, options),

    async navigate(direction, options = {}) {
      const { navigation } = get();
      const { projection } = navigation;
      // A step forward is measured from the place in sight at this moment, hence the clock. The
      // other directions start from the stored position.
      const place = direction === 'next' ? placeInSight(navigation, performance.now()) : navigation;
      const target = targetFrom(place, direction, options);
      // The target is settled before the group closes, because the row the step starts from is no
      // longer shown afterwards.
      if (target) collapseGroupLeftFor(target);

      if (target) return goToKey(reveal(target), options.operator, options.by);
      return { ok: false, reason: projection ? NOWHERE_TO_GO[direction] : 'No projection available' };
    },
  };
}
