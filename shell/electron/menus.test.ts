/*
 * Checks that a chosen Undo acts exactly once, either in the page or through the Mac's first
 * responder. Electron's menu is a mock that records the template built by buildMenu, so that the
 * test can click an item itself.
 */
import type { MenuItemConstructorOptions } from 'electron';
import { expect, it, vi } from 'vitest';
import { buildMenu } from './menus';

const native = vi.hoisted(() => ({
  buildFromTemplate: vi.fn<(template: MenuItemConstructorOptions[]) => void>(),
  sendActionToFirstResponder: vi.fn(),
}));
vi.mock('electron', () => ({ Menu: native }));

it.each([
  { by: 'the key', metaKey: true, isTaken: true, asked: 0, actions: [['undo:']] },
  { by: 'hand', metaKey: false, isTaken: true, asked: 1, actions: [] },
  { by: 'hand over a file dialog', metaKey: false, isTaken: false, asked: 1, actions: [['undo:']] },
])('an Undo chosen by $by acts once', ({ metaKey, isTaken, asked, actions }) => {
  native.sendActionToFirstResponder.mockClear();
  const takeChoice = vi.fn(() => isTaken);
  buildMenu([{ role: 'undo', takeChoice }, { role: 'copy' }]);

  const [undo, copy] = native.buildFromTemplate.mock.lastCall?.[0] ?? [];
  // The click handler reads nothing but metaKey from its third argument, so the item and the
  // window can stay undefined.
  Reflect.apply(undo?.click ?? expect.fail(), undefined, [undefined, undefined, { metaKey }]);

  expect([takeChoice.mock.calls.length, native.sendActionToFirstResponder.mock.calls]).toEqual([
    asked,
    actions,
  ]);
  expect([undo?.accelerator, copy]).toEqual(['Command+Z', { role: 'copy' }]);
});
