import { Menu, type MenuItemConstructorOptions } from 'electron';
import type { MenuItem, MenuRole } from '../menus';

/** What the roles are made of on a Mac. */
const EDITING: Partial<Record<MenuRole, { label: string; accelerator?: string; action: string }>> = {
  undo: { label: 'Undo', accelerator: 'Command+Z', action: 'undo:' },
  redo: { label: 'Redo', accelerator: 'Shift+Command+Z', action: 'redo:' },
  delete: { label: 'Delete', action: 'delete:' },
  selectAll: { label: 'Select All', accelerator: 'Command+A', action: 'selectAll:' },
};

function nativeItem({ takeChoice, submenu, ...item }: MenuItem): MenuItemConstructorOptions {
  const editing = takeChoice && item.role && EDITING[item.role];
  if (!editing) return { ...item, ...(submenu && { submenu: submenu.map(nativeItem) }) };

  const { action, ...look } = editing;
  return {
    ...look,
    click(_item, _window, { metaKey }) {
      // With Command held, it is the key, which the page has left to the menu: no detour may let the next letter overtake it.
      if (metaKey || !takeChoice()) Menu.sendActionToFirstResponder(action);
    },
  };
}

export const buildMenu = (template: readonly MenuItem[]): Menu =>
  Menu.buildFromTemplate(template.map(nativeItem));
