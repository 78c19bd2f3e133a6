/*
 * Checks when the hook calls `scrollTo` on a bare div. The div is in no document, so its view is 0
 * px long at offset 0, and the mocked `scrollTo` leaves it there. No item is ever in sight, and
 * calls are all there is to count.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { InteractionMethod } from '@/stores/timeline/interactionMethod';
import { scrollTimelineGridTo } from '@/stores/timeline/view/revealStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { TimelineLayout } from '@/utils/timeline/layout/timelineLayout';
import { slideKey } from '@/utils/timeline/navigation/keys';
import { useFollowPosition } from './useFollowPosition';

const layout: TimelineLayout = {
  axis: 'y',
  length: 3000,
  itemGap: 8,
  cardGap: 8,
  items: [{ itemId: 'last', kind: 'song', box: { x: 0, y: 2044, width: 200, height: 100 }, cards: [] }],
};

// The hook clears the request once it has answered, so asking for the same item again is a change
// again. The box starts at 2044, less the margin of 44 gives 2000.
it('scrolls to an item each time it is asked for', () => {
  const scroller = Object.assign(document.createElement('div'), { scrollTo: vi.fn() });

  renderHook(() => useFollowPosition({ current: scroller }, layout));
  act(() => scrollTimelineGridTo('last'));
  act(() => scrollTimelineGridTo('last'));

  expect(scroller.scrollTo).toHaveBeenCalledTimes(2);
  expect(scroller.scrollTo).toHaveBeenLastCalledWith({ top: 2000, behavior: 'instant' });
});

it('goes along with quick steps of another hand while it still scrolls, and stays once the operator is elsewhere', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const scroller = Object.assign(document.createElement('div'), { scrollTo: vi.fn() });
  const items = ['a', 'b', 'c', 'd'].map((itemId, index) => ({
    ...{ itemId, kind: 'slide' as const, cards: [] },
    box: { x: 0, y: 1000 * (index + 1), width: 200, height: 100 },
  }));
  renderHook(() => useFollowPosition({ current: scroller }, { ...layout, items }));

  function step(itemId: string, by: InteractionMethod, afterMs: number): number {
    vi.advanceTimersByTime(afterMs);
    // Stands in for the events of a smooth scroll, which must not pass for the operator's pointer.
    scroller.dispatchEvent(new Event('scroll'));
    const { navigation } = useUnifiedStore.getState();
    act(() => {
      navigation.setInteractionMethod(by);
      navigation.setCurrentKey(slideKey(itemId));
    });
    // Long enough for the next frame, in which the hook decides.
    vi.advanceTimersByTime(20);
    return scroller.scrollTo.mock.calls.length;
  }

  // Each remote step comes within a second of the last scroll, so the view counts as still on its
  // way. After 3000 ms it no longer does, and only the keyboard step scrolls.
  expect([step('a', 'keyboard', 0), step('b', 'remote', 100), step('c', 'remote', 100)]).toEqual([1, 2, 3]);
  expect([step('d', 'remote', 3000), step('a', 'keyboard', 100)]).toEqual([3, 4]);
});
