import type { NavigationDirection } from '@shared/frames/liveCommand';
import {
  deleteSelectedItems,
  duplicateSelectedItems,
  groupSelectedItems,
  selectAll,
  ungroupSelectedItems,
} from '@/services/timeline/view/selectionActions';
import { selectIsAllCleared, useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { redoTimeline, undoTimeline } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isEditableTarget, isWorkspaceShortcutBlocked, keyNameOf } from '@/utils/keyboard';
import { isCommandKeyHeld, isMacPlatform } from '@/utils/platform';
import { createKeyboardNavigator } from './keyboardNavigator';
import { runLiveCommand } from './runLiveCommand';

const CONFIDENCE_EDITOR_KEY = 'dev:confidenceEditor';

/** Keys are named by their modifiers and their lower-case name. "mod" is Command on a Mac and Control elsewhere. */
const NAVIGATION_KEYS: Record<string, NavigationDirection> = {
  ' ': 'next',
  arrowright: 'next',
  arrowdown: 'next',
  pagedown: 'next',
  'shift+arrowright': 'next',
  'shift+arrowleft': 'next',
  arrowleft: 'previous',
  arrowup: 'previous',
  pageup: 'previous',
  home: 'first',
  end: 'last',
};

const ACTION_KEYS: Record<string, (event: KeyboardEvent) => void> = {
  f1: (event) => event.repeat || toggleClearAll(),
  escape: () => useUnifiedStore.getState().selection.clearSelection(),
  delete: deleteSelectedItems,
  backspace: deleteSelectedItems,
  'mod+a': selectAll,
  'mod+d': duplicateSelectedItems,
  'mod+g': groupSelectedItems,
  'mod+shift+g': ungroupSelectedItems,
  'mod+z': undoTimeline,
  'mod+shift+z': redoTimeline,
  ...(!isMacPlatform && { 'mod+y': redoTimeline }),
  'mod+shift+alt+c': toggleConfidenceEditor,
  'mod+shift+alt+p': () => window.dispatchEvent(new Event('performance-monitor-toggle')),
};

function toggleClearAll(): void {
  runLiveCommand({ kind: selectIsAllCleared(useHiddenLayersStore.getState()) ? 'showAll' : 'clearAll' });
}

function toggleConfidenceEditor(): void {
  const enabled = localStorage.getItem(CONFIDENCE_EDITOR_KEY) !== 'true';

  if (enabled) localStorage.setItem(CONFIDENCE_EDITOR_KEY, 'true');
  else localStorage.removeItem(CONFIDENCE_EDITOR_KEY);
  window.dispatchEvent(new CustomEvent('confidence-editor-toggled', { detail: { enabled } }));
}

function nameOf(event: KeyboardEvent): string {
  const { key, code, shiftKey, altKey } = event;
  if (key === 'Delete' || key === 'Backspace') return key.toLowerCase();

  const modifiers = { mod: isCommandKeyHeld(event), shift: shiftKey, alt: altKey };
  const held = Object.entries(modifiers).flatMap(([name, isHeld]) => (isHeld ? [name] : []));

  // With Option held, a Mac reports another character, such as "ç" for C.
  const name = altKey && code.startsWith('Key') ? code.slice('Key'.length) : keyNameOf(event);
  return [...held, name.toLowerCase()].join('+');
}

export function isNavigationKey(event: KeyboardEvent): boolean {
  return Object.hasOwn(NAVIGATION_KEYS, nameOf(event));
}

export function createWorkspaceKeyHandler(): (event: KeyboardEvent) => void {
  const navigate = createKeyboardNavigator();

  return (event) => {
    if (event.defaultPrevented || isWorkspaceShortcutBlocked(event) || isEditableTarget(event.target)) return;

    const name = nameOf(event);
    const direction = NAVIGATION_KEYS[name];
    const action = ACTION_KEYS[name];
    if (!direction && !action) return;

    event.preventDefault();
    if (direction) navigate(direction, event.repeat);
    else action?.(event);
  };
}
