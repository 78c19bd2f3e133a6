import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { scrollTimelineGridTo } from '@/stores/timeline/view/revealStore';
import type { TimelineLayout } from '@/utils/timeline/layout/timelineLayout';
import { useFollowPosition } from './useFollowPosition';

const layout: TimelineLayout = {
  axis: 'y',
  length: 3000,
  itemGap: 8,
  cardGap: 8,
  items: [{ itemId: 'last', kind: 'song', box: { x: 0, y: 2044, width: 200, height: 100 }, cards: [] }],
};

it('scrolls to an item each time it is asked for', () => {
  const scroller = Object.assign(document.createElement('div'), { scrollTo: vi.fn() });

  renderHook(() => useFollowPosition({ current: scroller }, layout));
  act(() => scrollTimelineGridTo('last'));
  act(() => scrollTimelineGridTo('last'));

  expect(scroller.scrollTo).toHaveBeenCalledTimes(2);
  expect(scroller.scrollTo).toHaveBeenLastCalledWith({ top: 2000, behavior: 'instant' });
});
