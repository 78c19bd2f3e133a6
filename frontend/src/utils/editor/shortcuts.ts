/*
 * Lists the editor's shortcuts and turns them into text for display. Rows are written as short
 * tuples and given their category by a helper. Lookups by id then find a shortcut in the list, and
 * its stored keys are spelled out for the current platform. A separate function ranks shortcuts by
 * importance, from their id and category.
 */
import { isMacPlatform } from '@/utils/platform';

const SHORTCUT_CATEGORY_LABELS = {
  general: 'General',
  editing: 'Editing',
  tools: 'Tools',
  navigation: 'Move Elements',
  view: 'View',
};

/**
 * Taken from the keys of the label table, so a new category has to be added there first.
 */
type ShortcutCategory = keyof typeof SHORTCUT_CATEGORY_LABELS;

export interface EditorShortcut {
  /**
   * Lookups and the tier rules go by this value, so renaming one means changing the code that
   * names it too.
   */
  id: string;
  label: string;
  description: string;
  /** The modifiers "Mod", "Alt" and "Shift", then the key as the keyboard reports it, joined by spaces. */
  keys: string;
  /**
   * Also decides the tier of a shortcut that is not named as essential.
   */
  category: ShortcutCategory;
}

/**
 * The tuples put the keys before the label; both are strings, so the compiler does not notice if
 * they are swapped.
 */
function group(
  category: ShortcutCategory,
  rows: [id: string, keys: string, label: string, description: string][],
) {
  return rows.map(([id, keys, label, description]) => ({ id, keys, label, description, category }));
}

/** What the operator reads. The keys themselves are handled in `services/editor/editorKeys`. */
export const EDITOR_SHORTCUTS: readonly EditorShortcut[] = [
  ...group('general', [
    ['save', 'Mod s', 'Save', 'Save the current preset'],
    ['escape', 'Escape', 'Deselect', 'Deselect all / Exit text edit mode'],
    ['showShortcuts', '?', 'Show Shortcuts', 'Show keyboard shortcuts panel'],
  ]),
  ...group('editing', [
    ['undo', 'Mod z', 'Undo', 'Undo the last action'],
    ['redo', 'Mod Shift z', 'Redo', 'Redo the last undone action'],
    ['delete', 'Delete', 'Delete', 'Delete selected elements'],
    ['copy', 'Mod c', 'Copy', 'Copy selected elements'],
    ['paste', 'Mod v', 'Paste', 'Paste copied elements'],
    ['cut', 'Mod x', 'Cut', 'Cut selected elements'],
    ['duplicate', 'Mod d', 'Duplicate', 'Duplicate selected elements'],
    ['selectAll', 'Mod a', 'Select All', 'Select all elements'],
    ['group', 'Mod g', 'Group', 'Group the selected elements so they move as one'],
    ['ungroup', 'Mod Shift g', 'Ungroup', 'Take the selected group apart'],
    ['bringForward', 'Mod ]', 'Bring forward', 'Move the selected element forward one layer'],
    ['sendBackward', 'Mod [', 'Send backward', 'Move the selected element backward one layer'],
    ['bringToFront', 'Mod Alt ]', 'Bring to front', 'Move the selected element to the very front'],
    ['sendToBack', 'Mod Alt [', 'Send to back', 'Move the selected element to the very back'],
    ['lock', 'Mod l', 'Lock or unlock', 'Lock or unlock the selected element'],
  ]),
  ...group('tools', [
    ['toolSelect', 'v', 'Select Tool', 'Switch to select/move tool'],
    ['toolText', 't', 'Text Tool', 'Add a new text element'],
    ['toolShape', 'r', 'Shape Tool', 'Add a new shape element'],
  ]),
  ...group('navigation', [
    ['nudgeUp', 'ArrowUp', 'Move Up', 'Move element up by 1px (hold Shift for 10px)'],
    ['nudgeDown', 'ArrowDown', 'Move Down', 'Move element down by 1px (hold Shift for 10px)'],
    ['nudgeLeft', 'ArrowLeft', 'Move Left', 'Move element left by 1px (hold Shift for 10px)'],
    ['nudgeRight', 'ArrowRight', 'Move Right', 'Move element right by 1px (hold Shift for 10px)'],
  ]),
  ...group('view', [
    ['zoomIn', 'Mod =', 'Zoom In', 'Zoom in on the canvas'],
    ['zoomOut', 'Mod -', 'Zoom Out', 'Zoom out on the canvas'],
    ['zoomFit', 'Mod 0', 'Fit to Screen', 'Fit canvas to screen'],
    ['toggleGrid', "Mod '", 'Toggle Grid', 'Show or hide the grid'],
  ]),
];

/**
 * A key without an entry is shown in upper case, so "z" becomes "Z" and "]" stays as it is. "=" is
 * shown as "+", which makes "Mod =" read "Ctrl++".
 */
const KEY_TEXTS: Record<string, string> = {
  Mod: 'Ctrl',
  Alt: 'Alt',
  Shift: 'Shift',
  Escape: 'Esc',
  Delete: 'Del',
  ArrowUp: '↑',
  ArrowDown: '↓',
  ArrowLeft: '←',
  ArrowRight: '→',
  '=': '+',
};

/**
 * The later entries override the copied ones; the arrows, "Esc" and "+" are the same on both
 * platforms.
 */
const MAC_KEY_TEXTS: Record<string, string> = { ...KEY_TEXTS, Mod: '⌘', Alt: '⌥', Shift: '⇧', Delete: '⌫' };

/**
 * On macOS "Mod Shift z" is first reordered to "Shift Mod z" and then written without separators
 * as "⇧⌘Z"; elsewhere it becomes "Ctrl+Shift+Z". Passing `isMac` overrides the detected platform.
 */
export function formatShortcutKeys({ keys }: Pick<EditorShortcut, 'keys'>, isMac = isMacPlatform): string {
  // macOS names the command key last.
  const parts = (isMac ? keys.replace(/^Mod (Alt|Shift) /, '$1 Mod ') : keys).split(' ');
  const texts = isMac ? MAC_KEY_TEXTS : KEY_TEXTS;

  return parts.map((part) => texts[part] ?? part.toUpperCase()).join(isMac ? '' : '+');
}

const findShortcut = (id: string) => EDITOR_SHORTCUTS.find((shortcut) => shortcut.id === id);

export function shortcutKeysFor(id: string): string {
  const shortcut = findShortcut(id);
  // An id that is not in the list gives an empty text and does not throw.
  return shortcut ? formatShortcutKeys(shortcut) : '';
}

/** The text for a `data-tooltip`, as in "Undo (Ctrl+Z)". */
export function shortcutTooltip(id: string, label = findShortcut(id)?.label): string {
  // A label from the caller replaces only the words; the keys still come from the list.
  return `${label} (${shortcutKeysFor(id)})`;
}

const ESSENTIAL_IDS = ['save', 'undo', 'redo', 'delete', 'escape'];

export function shortcutTierOf({ id, category }: EditorShortcut): 'essential' | 'expected' | 'power' {
  // Has to come first, because undo, redo and delete are in the editing category and would
  // otherwise count as "expected".
  if (ESSENTIAL_IDS.includes(id)) return 'essential';
  // Locking is the one editing shortcut ranked as "power", next to the tools, the view and the
  // shortcuts panel.
  return (category === 'editing' && id !== 'lock') || category === 'navigation' ? 'expected' : 'power';
}
