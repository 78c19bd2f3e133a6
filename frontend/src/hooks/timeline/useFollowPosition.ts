import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { isOperatorsStep } from '@/stores/timeline/interactionMethod';
import { useDragStore } from '@/stores/timeline/view/dragStore';
import { useRevealStore } from '@/stores/timeline/view/revealStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isWorkspaceCovered } from '@/utils/keyboard';
import { prefersReducedMotion } from '@/utils/platform';
import { followingOf } from '@/utils/timeline/layout/following';
import {
  findBox,
  offsetToReveal,
  overlaps,
  stretchOf,
  type TimelineLayout,
} from '@/utils/timeline/layout/timelineLayout';
import { groupIdOfKey, slideIdOfKey } from '@/utils/timeline/navigation/keys';
import { usePanelTouches } from './usePanelTouches';
import { viewOf } from './useVisibleStretch';

/** In the grid this leaves room for the header over a card. */
const MARGIN_PX = 44;
/** How often a view that waits for the hand looks again. */
const WAITING_MS = 200;
/** The longest that a smooth scroll takes. */
const SCROLLING_MS = 1_000;

interface Position {
  itemId: string;
  slideId?: string;
}

/** Keeps the show's position, a title that is being typed and an item just added or opened in sight. */
export function useFollowPosition(ref: RefObject<HTMLElement | null>, layout: TimelineLayout): void {
  const currentKey = useUnifiedStore((state) => state.navigation.currentKey) ?? '';
  const renamingId = useUnifiedStore((state) => state.gridView.renamingItemId);
  const requestedId = useRevealStore((state) => state.itemId);
  const openedGroupId = useRevealStore((state) => state.openedGroupId);
  const slideId = slideIdOfKey(currentKey) ?? undefined;
  const itemId = groupIdOfKey(currentKey) ?? slideId;
  const touches = usePanelTouches(ref);
  /** The last position that the view has answered, by going along or by staying. */
  const answered = useRef<Position>(undefined);
  const followedAt = useRef(Number.NEGATIVE_INFINITY);

  const reveal = useEffectEvent((itemId: string, slideId?: string) => {
    const { axis } = layout;
    const box = findBox(layout, itemId, slideId);
    if (!ref.current || !box || useDragStore.getState().drag) return;

    // After a click the cards stay under the pointer; otherwise the next ones come into view as well.
    const wasClicked = useUnifiedStore.getState().navigation.lastInteractionMethod === 'mouse';
    const wanted = stretchOf(box, axis);
    const view = viewOf(ref.current, axis);
    const offset = wasClicked
      ? offsetToReveal(wanted, view, layout.cardGap, 0)
      : offsetToReveal(wanted, view, MARGIN_PX, 2 * (wanted.end - wanted.start));

    const isNear = Math.abs(offset - view.start) < view.end - view.start;
    const behavior = isNear && !prefersReducedMotion() ? 'smooth' : 'instant';
    ref.current.scrollTo({ [axis === 'x' ? 'left' : 'top']: offset, behavior });
  });

  const revealSlides = useEffectEvent((groupId: string) => {
    const group = layout.items.find(({ itemId }) => itemId === groupId);
    const [first] = group?.cards ?? [];
    if (!ref.current || !group || !first) return;

    // A slide that is in sight may be about to be clicked, and an operator who has scrolled on is left there.
    const view = viewOf(ref.current, layout.axis);
    const isCutOff = stretchOf(first.box, layout.axis).end > view.end;
    if (isCutOff && overlaps(stretchOf(group.box, layout.axis), view)) reveal(groupId, first.slideId);
  });

  const isInSight = useEffectEvent(({ itemId, slideId }: Position) => {
    const box = findBox(layout, itemId, slideId);
    if (!ref.current || !box) return false;

    const { start, end } = stretchOf(box, layout.axis);
    const view = viewOf(ref.current, layout.axis);
    return (start + end) / 2 > view.start && (start + end) / 2 < view.end;
  });

  /** Answers whether the view still waits for the hand. */
  const follow = useEffectEvent((to: Position): boolean => {
    const { navigation, gridView } = useUnifiedStore.getState();
    const by = navigation.lastInteractionMethod;
    const touched = touches();
    const sinceFollowedMs = performance.now() - followedAt.current;
    const isOnItsWay = sinceFollowedMs < Math.min(SCROLLING_MS, touched.sincePointerMs);

    const following = followingOf({
      isOperators: isOperatorsStep(by),
      isLoops: by === 'loop',
      wasInSight: isOnItsWay || (answered.current !== undefined && isInSight(answered.current)),
      isHandBusy: gridView.renamingItemId !== null || isWorkspaceCovered(),
      ...touched,
    });
    if (following === 'wait') return true;

    if (following === 'follow') {
      followedAt.current = performance.now();
      reveal(to.itemId, to.slideId);
    }
    answered.current = to;
    return false;
  });

  useEffect(() => {
    if (!itemId) return;
    if (slideId && slideId !== itemId) useUnifiedStore.getState().gridView.unfoldItem(itemId);

    // By the next frame a group that opened for this step has its cards.
    let timer: ReturnType<typeof setTimeout>;
    const frame = requestAnimationFrame(function look() {
      if (follow({ itemId, slideId })) timer = setTimeout(look, WAITING_MS);
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [itemId, slideId]);

  useEffect(() => {
    if (renamingId) reveal(renamingId);
  }, [renamingId]);

  useEffect(() => {
    if (!requestedId) return;

    reveal(requestedId);
    useRevealStore.setState({ itemId: null });
  }, [requestedId]);

  useEffect(() => {
    if (!openedGroupId) return;

    revealSlides(openedGroupId);
    useRevealStore.setState({ openedGroupId: null });
  }, [openedGroupId]);
}
