/*
 * Turns key presses into undo or redo. undoActionOf goes by the platform's command key, while
 * undoRedoKey takes Ctrl and Meta alike; both ignore a press with Alt held or during text
 * composition.
 */
import { keyNameOf } from './keyboard';
import { isCommandKeyHeld, isMacPlatform } from './platform';

export const UNDO_SHORTCUT = isMacPlatform ? '⌘Z' : 'Ctrl+Z';
export const REDO_SHORTCUT = isMacPlatform ? '⇧⌘Z' : 'Ctrl+Shift+Z';

export function undoActionOf(event: KeyboardEvent): 'undo' | 'redo' | undefined {
  if (!isCommandKeyHeld(event) || event.altKey || event.isComposing) return undefined;

  const key = keyNameOf(event);
  if (key === 'z') return event.shiftKey ? 'redo' : 'undo';
  return key === 'y' && !isMacPlatform && !event.shiftKey ? 'redo' : undefined;
}

/** The slide editor's keys, which are the same on every platform. */
export function undoRedoKey(event: KeyboardEvent): 'undo' | 'redo' | undefined {
  if (event.altKey || event.isComposing) return undefined;

  const key = keyNameOf(event);
  if (key === 'z' && (event.ctrlKey || event.metaKey)) return event.shiftKey ? 'redo' : 'undo';
  // Ctrl+Y redoes on macOS too here, unlike in undoActionOf. With Meta held as well it does
  // nothing.
  return key === 'y' && event.ctrlKey && !event.metaKey ? 'redo' : undefined;
}
