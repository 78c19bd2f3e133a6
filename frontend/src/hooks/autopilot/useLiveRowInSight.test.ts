/*
 * Lays out a list by hand and checks how far it is scrolled to bring the live row into sight. The
 * row's offset parent is its list item, as during a glide, so its own offset of 0 says nothing
 * about its place in the list.
 */
import { renderHook } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { useLiveRowInSight } from './useLiveRowInSight';

const ROW_HEIGHT = 44;

/** Ten rows, of which five fit, as the browser lays them out. The last one glides to a new place and is live. */
function layOut() {
  const list = document.createElement('ol');
  list.innerHTML = '<li><div></div></li>'.repeat(10);
  // Layout properties are read-only on elements, so they are defined on each one instead of
  // assigned.
  const place = (element: Element | null | undefined, layout: object) => {
    for (const [name, value] of Object.entries(layout)) Object.defineProperty(element, name, { value });
  };
  const item = list.lastElementChild;
  const row = item?.firstElementChild;
  row?.setAttribute('data-live-row', 'true');
  place(list, { clientHeight: 5 * ROW_HEIGHT });
  place(item, { offsetTop: 9 * ROW_HEIGHT, offsetParent: list });
  place(row, { offsetTop: 0, offsetHeight: ROW_HEIGHT, offsetParent: item });
  return list;
}

test('scrolls to the live row also while it glides, when its own place is told from its list item', () => {
  const list = layOut();
  const scrollBy = vi.spyOn(list, 'scrollBy').mockImplementation(() => {});
  const slide = { id: 'john', kind: 'verse', presetId: 'SCRIPTURE' } as const;
  useHeardVersesStore.setState({ current: { id: 'john', reference: 'John 3:16', slide } });
  // The store outlives the test, so the live verse is taken out again.
  onTestFinished(() => useHeardVersesStore.setState({ current: null }));

  renderHook(() => useLiveRowInSight({ current: list }));
  // The row ends at 10 × 44 = 440 and the view at 220, which leaves 220, or five rows, to scroll.
  expect(scrollBy).toHaveBeenLastCalledWith(expect.objectContaining({ top: 5 * ROW_HEIGHT }));
});
