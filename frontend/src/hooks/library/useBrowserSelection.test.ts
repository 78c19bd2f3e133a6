import { act, fireEvent, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { deleteFromLibrary } from '@/services/library/libraryDeleteService';
import { isWorkspaceShortcutBlocked } from '@/utils/keyboard';
import { useBrowserSelection } from './useBrowserSelection';

vi.mock('@/services/library/libraryDeleteService');

const itemsOf = (ids: string) => [...ids].map((id) => ({ id }));

it('extends ranges from one anchor, forgets what leaves the list, and deletes only what is left', async () => {
  const { result, rerender } = renderHook((items) => useBrowserSelection('song', items), {
    initialProps: itemsOf('1234567'),
  });
  const click = (id: string, isRange: boolean) =>
    act(() => result.current.cardProps(id).onSelectClick(isRange));

  click('3', false);
  click('5', true);
  click('2', true);
  click('4', false);
  expect(result.current.selectedIds).toEqual(['2', '3', '5']);
  expect([result.current.targetsOf('3').length, result.current.targetsOf('7')]).toEqual([3, ['7']]);

  rerender(itemsOf('35'));
  rerender(itemsOf('1234567'));
  await act(async () => fireEvent.keyDown(document.body, { key: 'Delete' }));
  expect(deleteFromLibrary).toHaveBeenCalledExactlyOnceWith('song', ['3', '5']);

  const onService = vi.fn();
  document.addEventListener('keydown', (event) => isWorkspaceShortcutBlocked(event) || onService(event.key));
  fireEvent.keyDown(document.body, { key: 'a', ctrlKey: true });
  expect(result.current.selectedIds).toHaveLength(7);

  fireEvent.keyDown(document.body, { key: 'Escape' });
  expect(result.current.selectedIds).toEqual([]);
  expect(onService).not.toHaveBeenCalled();
});
