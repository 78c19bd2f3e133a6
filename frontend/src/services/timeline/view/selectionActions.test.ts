/*
 * Runs the selection actions on a small service and compares the outcome as a sketch, in which a
 * group is written with its slides in brackets.
 */
import { beforeEach, expect, it } from 'vitest';
import { openService, sketch, timeline } from '@/stores/timeline/testing/service';
import { useUnifiedStore } from '@/stores/unifiedStore';
import {
  duplicateSelectedItems,
  groupSelectedItems,
  selectRangeTo,
  ungroupSelectedItems,
} from './selectionActions';

const selection = () => useUnifiedStore.getState().selection;

beforeEach(() =>
  openService('a M[x,y,z] b S[s,t]', {
    groups: { M: { kind: 'MIXED', customTitle: 'Notices' }, S: { kind: 'SONG' } },
  }),
);

// The ids are selected out of service order on purpose, as the result must not depend on it. With
// "y M", the group is copied before y, so its copy has three slides and not four. A song's slide
// is not copied by itself, and a selection that includes a group's child is not grouped.
it.each([
  ['duplicating', 'b a', duplicateSelectedItems, 'a new M[x,y,z] b new S[s,t]'],
  ['duplicating', 'y M', duplicateSelectedItems, 'a M[x,y,new,z] new[new,new,new] b S[s,t]'],
  ['duplicating', 's', duplicateSelectedItems, 'a M[x,y,z] b S[s,t]'],
  ['grouping', 'b a', groupSelectedItems, 'new[a,b] M[x,y,z] S[s,t]'],
  ['grouping', 'a b x', groupSelectedItems, 'a M[x,y,z] b S[s,t]'],
  ['ungrouping', 'S M', ungroupSelectedItems, 'a x y z b S[s,t]'],
])('%s "%s"', (_, ids, action, expected) => {
  selection().selectMultiple(ids.split(' '));
  action();

  // New groups and slides get random ids, so these are all written as "new" before comparing.
  expect(sketch().replace(/group-[\w-]+|[\da-f-]{36}/g, 'new')).toBe(expected);
});

it('names a copy after the title that the operator sees', () => {
  selection().selectOnly('M');
  duplicateSelectedItems();

  // The copy follows its original, so the order is a, M, copy, b, S and the copy has index 2.
  const copy = timeline().groups.get(timeline().timelineOrder[2] ?? '');
  expect(copy?.customTitle || copy?.title).toBe('Notices (Copy)');
});

// Within M the range keeps to slides, while an end outside it makes M stand in for its slide. An
// anchor that no longer exists leaves just the item pressed.
it.each([
  ['z', 'y', ['y', 'z']],
  ['y', 'b', ['M', 'b']],
  ['a', 't', ['a', 'M', 'b', 'S']],
  ['gone', 'b', ['b']],
])('a range from %s to %s selects %j', (anchorId, id, expected) => {
  selection().selectOnly(anchorId);
  selectRangeTo(id);

  expect(selection().getSelectedIds()).toEqual(expected);
});
