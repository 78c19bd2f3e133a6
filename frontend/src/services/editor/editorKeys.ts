/*
 * Turns key presses and pastes into editor commands. A key is written as a chord such as
 * "mod+shift+z" and looked up in tables, and what the tables lack goes on to the arrows and then
 * to the canvas keys. Where the focus is, whether a crop is open and whether a popup claims Escape
 * decide how far the search gets. A key that finds a command is taken from the page, and any other
 * is left to the browser.
 */
import { isNodeVisible, type Point } from '@shared/presets/node';
import { useCropStore } from '@/stores/editor/cropStore';
import { useEditorStore } from '@/stores/editor/editorStore';
import { useGestureStore } from '@/stores/editor/gestureStore';
import { focusCanvas } from '@/utils/editor/nodeElements';
import { isEditableTarget, isEscapeClaimed, keyNameOf } from '@/utils/keyboard';
import { isCommandKeyHeld, isMacPlatform } from '@/utils/platform';
import {
  bringForward,
  bringToFront,
  groupSelection,
  nudgeSelection,
  sendBackward,
  sendToBack,
  ungroupSelection,
} from './commands/arrangeCommands';
import { copyNodes, cutNodes, paste, readPastedData } from './commands/clipboardCommands';
import { redo, undo } from './commands/historyCommands';
import { addShape, addText, deleteNodes, duplicateNodes, updateSelectedNodes } from './commands/nodeCommands';
import { clearSelection, selectAll, selectNeighbour } from './commands/selectionCommands';
import { exitCrop, nudgeCrop } from './cropMode';
import { toggleEditorPreference } from './editorPreferences';
import { saveDocument } from './saveDocument';
import { startTextEdit } from './textEditing';
import { fitToScreen, zoomIn, zoomOut } from './zoom';

type Command = () => unknown;
type Bindings = Partial<Record<string, Command>>;

/**
 * Puts the focus on the first button in the editor.
 */
const focusHeader = () => document.querySelector<HTMLElement>('[data-preset-editor] button')?.focus();

/** Leads on into what is selected: the words of one text, else the toolbar. */
function enterSelection(): void {
  const [id, ...others] = useEditorStore.getState().selectedIds;
  // Just a single selected node is tried as text. If no text edit starts, the focus goes to the
  // first enabled button of the toolbar.
  if (id && others.length === 0 && startTextEdit(id)) return;

  document.querySelector<HTMLElement>('[data-preset-editor] [role="toolbar"] button:enabled')?.focus();
}

/** These work while typing, too. */
const WINDOW_KEYS: Bindings = {
  'mod+s': saveDocument,
  'mod+=': zoomIn,
  'mod++': zoomIn,
  'mod+-': zoomOut,
  'mod+0': fitToScreen,
};

const HISTORY_KEYS: Bindings = { 'mod+z': undo, 'mod+shift+z': redo, 'mod+y': redo };

/** Mod+V is missing on purpose: claiming it would keep the paste event from firing. */
const DESIGN_KEYS: Bindings = {
  '?': () => useEditorStore.setState({ showShortcutsPanel: true }),
  delete: deleteNodes,
  backspace: deleteNodes,
  'mod+c': copyNodes,
  'mod+x': cutNodes,
  'mod+d': duplicateNodes,
  'mod+a': selectAll,
  'mod+g': groupSelection,
  'mod+shift+g': ungroupSelection,
  'mod+]': bringForward,
  'mod+[': sendBackward,
  'mod+alt+]': bringToFront,
  'mod+alt+[': sendToBack,
  v: focusCanvas,
  t: addText,
  r: addShape,
  // Plain letters can be shortcuts because commandFor stops at typing before it looks here.
  w: () => toggleEditorPreference('showOverflow'),
  "mod+'": () => toggleEditorPreference('showGrid'),
  'mod+l': () => updateSelectedNodes((node) => ({ locked: !node.locked })),
  // macOS hides the application with this one.
  ...(!isMacPlatform && {
    'mod+h': () => updateSelectedNodes((node) => ({ visible: !isNodeVisible(node) })),
  }),
};

const ARROWS: Partial<Record<string, Point>> = {
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
};

/** Keys that work by their place on the keyboard, too: other layouts, and Option, give them other characters. */
const KEYS_BY_CODE: Partial<Record<string, string>> = { KeyG: 'g', BracketLeft: '[', BracketRight: ']' };

const ARROW_CONTROLS =
  '[role="tablist"], [role="listbox"], [role="combobox"], [role="radiogroup"], [role="slider"], [aria-haspopup="listbox"], [aria-haspopup="menu"]';

/**
 * The parts keep a fixed order, mod, alt, shift, key, and the tables must spell their chords the
 * same way. Mod with Shift and Z gives "mod+shift+z", while a plus sign typed with Shift gives
 * "mod++", as Shift is not named for symbols.
 */
function chordOf(event: KeyboardEvent, key = keyNameOf(event)): string {
  // Shift is part of a symbol such as "?", and a modifier only of a letter.
  const hasShift = event.shiftKey && /^[a-z]$/.test(key);

  return [isCommandKeyHeld(event) && 'mod', event.altKey && 'alt', hasShift && 'shift', key]
    .filter(Boolean)
    .join('+');
}

/**
 * A target that is no element, such as the document itself, counts as outside.
 */
const isWithin = ({ target }: Event, selector: string) =>
  target instanceof Element && target.closest(selector) !== null;
const isOnCanvas = (event: Event) =>
  event.target === document.body || isWithin(event, '[data-canvas-viewport]');

/** While the keyboard moves a row of the layers list, the arrows and Escape are the list's. */
export const isCarryingLayer = (event: Event): boolean =>
  isWithin(event, '[aria-roledescription="sortable"][aria-pressed="true"]');

function isEditorInFront(): boolean {
  // The last modal in document order is taken as the front one. With another dialog after the
  // editor's, or with no dialog, the keys are off.
  const frontDialog = [...document.querySelectorAll('[aria-modal="true"]')].at(-1);
  return Boolean(frontDialog?.querySelector('[data-preset-editor]')) && useEditorStore.getState().isLoaded;
}

function arrowCommand(event: KeyboardEvent, move: (step: Point) => void): Command | undefined {
  const arrow = ARROWS[event.key];
  // On the canvas the arrows always move things. Elsewhere they are left to controls that use
  // arrows themselves, such as tabs, lists and sliders.
  if (!arrow || (!isOnCanvas(event) && isWithin(event, ARROW_CONTROLS))) return undefined;

  // One pixel, or ten with Shift: Shift and ArrowLeft move by x -10, y 0.
  const pixels = event.shiftKey ? 10 : 1;
  return () => move({ x: arrow.x * pixels, y: arrow.y * pixels });
}

/** Tab goes round the nodes, so Escape with nothing selected is the way out of the canvas. */
function canvasCommand(event: KeyboardEvent): Command | undefined {
  const { assetPanel, selectedIds } = useEditorStore.getState();
  // Escape undoes one thing at a time: first the asset panel, then the selection. These two work
  // wherever the focus is, and the keys further down work on the canvas alone.
  if (event.key === 'Escape' && assetPanel) return () => useEditorStore.setState({ assetPanel: null });
  if (event.key === 'Escape' && selectedIds.length > 0) return clearSelection;
  if (!isOnCanvas(event)) return undefined;
  if (event.key === 'Escape') return focusHeader;
  if (event.key === 'Enter') return enterSelection;

  return event.key === 'Tab' ? () => selectNeighbour(event.shiftKey ? -1 : 1) : undefined;
}

function commandFor(event: KeyboardEvent): Command | undefined {
  const chord = chordOf(event);
  // A slider in a floating panel is an input, but takes no text, so undo and the other shortcuts
  // keep working on it.
  const isTyping = isEditableTarget(event.target) && !isWithin(event, '[data-floating-panel] [type="range"]');
  // While typing, or while a layer is carried, this gives undefined for any key outside the window
  // keys, and the search ends here.
  if (WINDOW_KEYS[chord] || isTyping || isCarryingLayer(event)) return WINDOW_KEYS[chord];

  if (useCropStore.getState().session) {
    // During a crop the design keys and undo are out of reach. Enter closes the crop, except on a
    // button, which needs it for its own press.
    return event.key === 'Enter' && !isWithin(event, 'button') ? exitCrop : arrowCommand(event, nudgeCrop);
  }

  const hasPopup = isEscapeClaimed(event);
  // With a popup open, undo and redo still work, but nothing after this line does. Escape
  // therefore stays with the popup.
  if (hasPopup || HISTORY_KEYS[chord]) return HISTORY_KEYS[chord];
  // When the code is not in the table, the argument is undefined and chordOf falls back to the
  // key's own name. For Option with the right bracket on a Mac, the place of the key still gives
  // "mod+alt+]".
  const chordByCode = chordOf(event, KEYS_BY_CODE[event.code]);
  return (
    DESIGN_KEYS[chord] ??
    DESIGN_KEYS[chordByCode] ??
    arrowCommand(event, nudgeSelection) ??
    canvasCommand(event)
  );
}

function onKeyDown(event: KeyboardEvent): void {
  // During a drag no key is taken, so a shortcut cannot change the design under the pointer.
  const command = isEditorInFront() && !useGestureStore.getState().isDragging && commandFor(event);
  if (!command) return;

  // Claimed before the command runs, so that the browser's own action, such as saving the page,
  // does not happen as well.
  event.preventDefault();
  event.stopPropagation();
  command();
}

function onPaste(event: ClipboardEvent): void {
  // Pasting into a field, or while a popup is open, is left to the browser.
  if (!isEditorInFront() || isEditableTarget(event.target) || isEscapeClaimed(event)) return;

  event.preventDefault();
  paste(readPastedData(event.clipboardData));
}

/** Returns the clean-up. */
export function attachEditorKeys(): () => void {
  const listening = new AbortController();

  // Capture lets the window see a key before the elements do, so stopPropagation keeps a claimed
  // key from reaching them.
  window.addEventListener('keydown', onKeyDown, { signal: listening.signal, capture: true });
  // The controller itself serves as the options, since its signal is the one property the listener
  // needs from it. One abort then removes both listeners.
  window.addEventListener('paste', onPaste, listening);
  return () => listening.abort();
}
