/*
 * Checks the selection through the unified store: how toggling treats the anchor, and how ranges
 * treat direction and unknown ids.
 */
import { beforeEach, expect, test } from 'vitest';
import { useUnifiedStore } from '../unifiedStore';

const selection = () => useUnifiedStore.getState().selection;

beforeEach(() => useUnifiedStore.getState().resetAll());

test('toggling keeps the first anchor until nothing is selected', () => {
  selection().toggleSelect('a');
  selection().toggleSelect('b');
  selection().toggleSelect('a');
  expect(selection()).toMatchObject({ selectedIds: new Set(['b']), anchorId: 'a', lastSelectedId: 'a' });

  selection().toggleSelect('b');
  expect(selection().anchorId).toBeNull();
});

test('a range runs either way, and one with a missing end changes nothing', () => {
  const order = ['a', 'b', 'c', 'd'];

  // The ids come back in list order although the range ran backwards. The second call finds no
  // 'gone' and returns before patching, so 'd' stays the anchor.
  selection().rangeSelect('d', 'b', order);
  selection().rangeSelect('a', 'gone', order);
  expect(selection().getSelectedIds()).toEqual(['b', 'c', 'd']);
  expect(selection().anchorId).toBe('d');
});
