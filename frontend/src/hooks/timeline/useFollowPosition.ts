import { type RefObject, useEffect, useEffectEvent } from 'react';
import { useDragStore } from '@/stores/timeline/view/dragStore';
import { useGroupLoopStore } from '@/stores/timeline/view/groupLoopStore';
import { useRevealStore } from '@/stores/timeline/view/revealStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { prefersReducedMotion } from '@/utils/platform';
import {
  findBox,
  offsetToReveal,
  overlaps,
  stretchOf,
  type TimelineLayout,
} from '@/utils/timeline/layout/timelineLayout';
import { groupIdOfKey, parseChildKey, parseSlideKey } from '@/utils/timeline/navigation/keys';
import { viewOf } from './useVisibleStretch';

/** In the grid this leaves room for the header over a card. */
const MARGIN_PX = 44;

/** Keeps the operator's position, a title that is being typed and an item just added or opened in sight. */
export function useFollowPosition(ref: RefObject<HTMLElement | null>, layout: TimelineLayout): void {
  const currentKey = useUnifiedStore((state) => state.navigation.currentKey) ?? '';
  const renamingId = useUnifiedStore((state) => state.gridView.renamingItemId);
  const requestedId = useRevealStore((state) => state.itemId);
  const openedGroupId = useRevealStore((state) => state.openedGroupId);
  const slideId = parseChildKey(currentKey)?.childId ?? parseSlideKey(currentKey) ?? undefined;
  const itemId = groupIdOfKey(currentKey) ?? slideId;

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

  // Before a service, notices loop while the operator works further down. They must not pull the view back.
  const isLoopingOutOfSight = useEffectEvent((itemId: string) => {
    const box = layout.items.find((item) => item.itemId === itemId)?.box;
    if (!ref.current || !box || useGroupLoopStore.getState().playbackState !== 'playing') return false;

    return !overlaps(stretchOf(box, layout.axis), viewOf(ref.current, layout.axis));
  });

  useEffect(() => {
    if (!itemId) return;
    if (slideId && slideId !== itemId) useUnifiedStore.getState().gridView.unfoldItem(itemId);

    // By the next frame a group that opened for this step has its cards.
    const frame = requestAnimationFrame(() => isLoopingOutOfSight(itemId) || reveal(itemId, slideId));
    return () => cancelAnimationFrame(frame);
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
