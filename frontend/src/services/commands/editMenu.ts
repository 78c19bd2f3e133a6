import type { EditCommand } from '@shared/bridge/window';
import { isEditableTarget } from '@/utils/keyboard';

const KEYS: Record<EditCommand, KeyboardEventInit> = {
  undo: { key: 'z', code: 'KeyZ', metaKey: true },
  redo: { key: 'z', code: 'KeyZ', metaKey: true, shiftKey: true },
  selectAll: { key: 'a', code: 'KeyA', metaKey: true },
  delete: { key: 'Delete', code: 'Delete' },
};

/** Presses the command's key where the focus is, so that whatever has the key has the menu's item too. */
function runEditCommand(command: EditCommand): void {
  const target = document.activeElement ?? document.body;
  const press = new KeyboardEvent('keydown', { ...KEYS[command], bubbles: true, cancelable: true });
  if (!target.dispatchEvent(press) || !isEditableTarget(target)) return;

  // With nothing selected, the browser would delete the character before the caret.
  if (command !== 'delete' || String(document.getSelection()) !== '') document.execCommand(command);
}

/** Takes what is chosen in a Mac's Edit menu. */
export function followEditMenu(): () => void {
  return window.appAPI.menu.onEditCommand(runEditCommand);
}
