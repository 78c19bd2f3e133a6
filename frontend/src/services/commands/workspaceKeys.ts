import { redoEdit, undoEdit } from '@/services/timeline/undoEdit';
import {
  deleteSelectedItems,
  duplicateSelectedItems,
  groupSelectedItems,
  selectAll,
  ungroupSelectedItems,
} from '@/services/timeline/view/selectionActions';
import { selectIsAllCleared, useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isEditableTarget, isKeyAvailable } from '@/utils/keyboard';
import { isCommandKeyHeld } from '@/utils/platform';
import { createKeyboardNavigator } from './keyboardNavigator';
import { workspaceKeyOf } from './keyTable';
import { actionsInHand, type PlaceActions, watchPlaceInHand } from './placeInHand';
import { runLiveCommand } from './runLiveCommand';

const CONFIDENCE_EDITOR_KEY = 'dev:confidenceEditor';

function toggleClearAll(): void {
  runLiveCommand({ kind: selectIsAllCleared(useHiddenLayersStore.getState()) ? 'showAll' : 'clearAll' });
}

function toggleConfidenceEditor(): void {
  const enabled = localStorage.getItem(CONFIDENCE_EDITOR_KEY) !== 'true';

  if (enabled) localStorage.setItem(CONFIDENCE_EDITOR_KEY, 'true');
  else localStorage.removeItem(CONFIDENCE_EDITOR_KEY);
  window.dispatchEvent(new CustomEvent('confidence-editor-toggled', { detail: { enabled } }));
}

const SERVICE_ACTIONS = {
  toggleClearAll,
  undo: undoEdit,
  redo: redoEdit,
  toggleConfidenceEditor,
  togglePerformance: () => window.dispatchEvent(new Event('performance-monitor-toggle')),
};

export function createWorkspaceKeyHandler(): (event: KeyboardEvent) => void {
  const navigate = createKeyboardNavigator();

  const editService: PlaceActions = {
    deselect: () => useUnifiedStore.getState().selection.clearSelection(),
    remove: deleteSelectedItems,
    selectAll,
    duplicate: () => duplicateSelectedItems(),
    group: () => groupSelectedItems(),
    ungroup: () => ungroupSelectedItems(),
    first: () => navigate('first', { by: 'keyboard' }),
    last: () => navigate('last', { by: 'keyboard' }),
  };

  return (event) => {
    const key = workspaceKeyOf(event);
    if (!key || !isKeyAvailable(event, key.worksIn)) return;

    if (key.owner === 'place') {
      const act = actionsInHand(editService)[key.command];
      // Home and End scroll a panel that has no other use for them.
      if (act || isCommandKeyHeld(event)) event.preventDefault();
      if (!event.repeat) act?.();
      return;
    }

    event.preventDefault();
    if (key.command === 'next' || key.command === 'previous')
      navigate(key.command, { by: key.isClickers ? 'remote' : 'keyboard', isRepeat: event.repeat });
    else if (!event.repeat || key.command !== 'toggleClearAll') SERVICE_ACTIONS[key.command]();
  };
}

/**
 * Keeps a held Enter from pressing anything after the first press. Once that has closed a menu or a dialog, the focus may
 * be back on a slide's card, and the repeats would send that slide to the screens.
 */
function dropHeldEnter(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || !event.repeat || isEditableTarget(event.target)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Answers the clean-up. */
export function startWorkspaceKeys(): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  const onKeyDown = createWorkspaceKeyHandler();
  const stopWatching = watchPlaceInHand();

  // A field or a menu would keep these to itself.
  const takeAhead = (event: KeyboardEvent) => {
    const { worksIn = 'free' } = workspaceKeyOf(event) ?? {};
    if (worksIn === 'brief' || worksIn === 'long') onKeyDown(event);
  };
  window.addEventListener('keydown', dropHeldEnter, { capture: true, signal });
  window.addEventListener('keydown', takeAhead, { capture: true, signal });
  // Of all others, every panel and every layer sees the key first.
  window.addEventListener('keydown', onKeyDown, { signal });

  return () => {
    listening.abort();
    stopWatching();
  };
}
