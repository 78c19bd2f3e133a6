/*
 * Plays one continuous scenario against the selection hook, through its card callbacks and the
 * editing keys it registers, with deletion mocked. Each step builds on the selection that the step
 * before left behind.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { actionsInHand, watchPlaceInHand } from '@/services/commands/placeInHand';
import { deleteFromLibrary } from '@/services/library/libraryDeleteService';
import { useBrowserSelection } from './useBrowserSelection';

vi.mock('@/services/library/libraryDeleteService');

/** What the editing keys do once the library was touched. */
function keys() {
  const panel = Object.assign(document.createElement('div'), { innerHTML: '<p data-panel="browser" />' });
  document.body.append(panel);
  panel.firstElementChild?.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  return actionsInHand({});
}

const itemsOf = (ids: string) => [...ids].map((id) => ({ id }));

it('extends ranges from one anchor, forgets what leaves the list, and deletes only what is left', async () => {
  // The watcher hands back its own undo, which runs when the test finishes.
  onTestFinished(watchPlaceInHand());
  const { result, rerender } = renderHook((items) => useBrowserSelection('song', items), {
    initialProps: itemsOf('1234567'),
  });
  const click = (id: string, isRange: boolean) =>
    act(() => result.current.cardProps(id).onSelectClick(isRange));

  // Card 3 becomes the anchor. The range to 5 picks 3, 4 and 5, the range to 2 starts from 3 again
  // and adds 2, and the plain click on 4 takes it out.
  click('3', false);
  click('5', true);
  click('2', true);
  click('4', false);
  expect(result.current.selectedIds).toEqual(['2', '3', '5']);
  expect([result.current.targetsOf('3').length, result.current.targetsOf('7')]).toEqual([3, ['7']]);

  // Cards that drop out of the list stay unselected when the full list returns, so 2 is not
  // deleted.
  rerender(itemsOf('35'));
  rerender(itemsOf('1234567'));
  await act(async () => keys().remove?.());
  expect(deleteFromLibrary).toHaveBeenCalledExactlyOnceWith('song', ['3', '5']);

  act(() => keys().selectAll?.());
  expect(result.current.selectedIds).toHaveLength(7);

  act(() => keys().deselect?.());
  // Delete with nothing selected makes no further call.
  await act(async () => keys().remove?.());
  expect(result.current.selectedIds).toEqual([]);
  expect(deleteFromLibrary).toHaveBeenCalledOnce();
});
