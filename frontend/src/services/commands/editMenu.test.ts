/*
 * Chooses Edit menu items through a faked bridge, first with the focus outside any field and then
 * in one, and checks whether the service or the text is acted on.
 */
import type { EditCommand } from '@shared/bridge/window';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startWithOutputs } from '@/stores/live/testing/frames';
import { openService, sketch } from '@/stores/timeline/testing/service';
import { followEditMenu } from './editMenu';
import { startWorkspaceKeys } from './workspaceKeys';

vi.hoisted(() => vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Macintosh'));

test('the Edit menu of a Mac acts on the service as its keys do, and in a field on the text', () => {
  let choose = (_command: EditCommand) => {};
  const onEditCommand = (listener: typeof choose) => (choose = listener);
  // Must be set before followEditMenu registers its listener, which then takes the place of the
  // empty choose.
  vi.stubGlobal('appAPI', { ...window.appAPI, menu: { onEditCommand } });
  const editText = vi.fn();
  document.execCommand = editText;

  startWithOutputs('MAIN');
  openService('a b c');
  onTestFinished(startWorkspaceKeys());
  followEditMenu();

  const seen = (['selectAll', 'delete', 'undo', 'redo', 'undo'] as const).map((command) => {
    choose(command);
    return sketch();
  });
  expect(seen).toEqual(['a b c', '', 'a b c', '', 'a b c']);
  expect(editText).not.toHaveBeenCalled();

  const field = document.body.appendChild(document.createElement('input'));
  field.focus();
  // Redo would empty the service if it got there. Delete stops short of execCommand, because the
  // field has no selected text.
  for (const command of ['redo', 'delete'] as const) choose(command);
  expect([editText.mock.calls, sketch()]).toEqual([[['redo']], 'a b c']);
});
