/*
 * Checks that the undo offered after a removal restores that removal alone, and that no offer
 * works after a later change or appears after a refusal.
 */
import { expect, it } from 'vitest';
import { openService, shownToast, sketch, timeline } from '@/stores/timeline/testing/service';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { removeTimelineItemsWithUndo } from './removeWithUndo';

it('brings back just the removal, and withdraws the offer at the next change', () => {
  openService('a b G[x]');
  // An earlier change that the undo must leave standing: the result is "b a G[x]", not "a b G[x]".
  timeline().reorderSlides(0, 1);
  removeTimelineItemsWithUndo(['a', 'G']);
  expect([sketch(), shownToast()?.message]).toEqual(['b', 'Removed 2 items.']);

  shownToast()?.action?.onClick();
  expect(sketch()).toBe('b a G[x]');

  openService('a b G[x]');
  removeTimelineItemsWithUndo(['G']);
  // Kept so that its button can still be pressed after the reorder, which must then survive.
  const offer = shownToast();
  timeline().reorderSlides(0, 1);
  offer?.action?.onClick();
  expect([sketch(), offer?.message]).toEqual(['b a', 'Removed G.']);
});

it('offers nothing when the timeline refused, as while the saved service loads', () => {
  openService('a b');
  useUnifiedStore.setState({ timeline: { ...timeline(), isHydrating: true } });
  removeTimelineItemsWithUndo(['a', 'b']);

  expect([sketch(), shownToast()]).toEqual(['a b', undefined]);
});
