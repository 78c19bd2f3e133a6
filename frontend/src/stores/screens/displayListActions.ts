import { createRendererLogger } from '@/utils/logger';
import type { GetDisplaysState, SetDisplaysState } from './displaysState';
import { type DisplayRecord, matchesDontUse, normalizeDisplay } from './outputRecords';
import { createNewDisplayTracker, isSameScreen } from './reconcile/newDisplayTracker';
import { reconcileOutputs } from './reconcile/reconcileOutputs';
import { createTwinScreens } from './reconcile/twinScreens';
import { followUnnamedDontUse, matchesUnnamedDontUse } from './reconcile/unnamedDontUse';

const logger = createRendererLogger('DisplayOutputStore');

/** "Not now" outlasts an unplug, but not the handing of the id to another screen. */
function pruneAskLater(asked: readonly DisplayRecord[], displays: readonly DisplayRecord[]): DisplayRecord[] {
  return asked.flatMap((entry) => {
    const connected = displays.find(({ id }) => id === entry.id) ?? entry;
    return isSameScreen(entry, connected) ? connected : [];
  });
}

export function createDisplayListActions(set: SetDisplaysState, get: GetDisplaysState) {
  const trackNewDisplays = createNewDisplayTracker();
  const { warnAmbiguousTwins, swapAmbiguousOutputs } = createTwinScreens(set, get);

  /** The one place where outputs are matched to screens. */
  function applyDisplayList(displays: readonly DisplayRecord[]): void {
    const before = get();
    const isDontUse = (display: DisplayRecord) =>
      before.dontUseScreens.some((entry) => matchesDontUse(entry, display));

    // A restart may have numbered the screens anew, so the first list cannot tell by id which of them is in use.
    const isFirstList = before.displays.length === 0;
    const known = { displays, outputs: isFirstList ? [] : before.outputs };
    const unnamedDontUseScreens = followUnnamedDontUse(before.unnamedDontUseScreens, known);
    const isUnnamedDontUse = (display: DisplayRecord) =>
      unnamedDontUseScreens.some((entry) => matchesUnnamedDontUse(entry, display, known));

    // "Not now" was said of a screen in one mode. It must not keep a projector dark that is back in its usual one.
    const { outputs, bindings, unmatched } = reconcileOutputs(before.outputs, displays, {
      isSetAside: (display) =>
        isDontUse(display) ||
        isUnnamedDontUse(display) ||
        before.askLaterDisplays.some(
          (entry) => isSameScreen(entry, display) && entry.fingerprint === display.fingerprint,
        ),
      previousRecordOf: (display) => before.displays.find((previous) => isSameScreen(previous, display)),
    });

    // One that was not in use when the program ended was asked about then. One that arrives could be another.
    const answeredBefore = isFirstList ? displays.filter(isUnnamedDontUse) : [];
    const answered = [...before.askLaterDisplays, ...answeredBefore];
    const askLaterDisplays = pruneAskLater(answered, displays).filter(
      ({ id }) => !outputs.some(({ displayId }) => displayId === id),
    );
    const candidate = unmatched.find(
      (display) =>
        !display.isPrimary && !isDontUse(display) && !askLaterDisplays.some(({ id }) => id === display.id),
    );
    const isAnswered = outputs.some(({ displayId }) => displayId === before.pendingNewDisplay?.id);

    set({
      displays,
      outputs,
      askLaterDisplays,
      unnamedDontUseScreens,
      pendingNewDisplay: candidate ?? (isAnswered ? null : before.pendingNewDisplay),
      ...trackNewDisplays(before, displays, bindings),
    });
    warnAmbiguousTwins(bindings);
  }

  /** A scan that fails leaves the displays and outputs as they were. */
  async function refreshDisplays(): Promise<void> {
    const screens = window.appAPI?.screens;
    if (!screens) {
      logger.warn('The desktop bridge is missing; displays cannot be refreshed');
      set({ scanStatus: 'failed' });
      return;
    }

    set({ isLoading: true });
    try {
      const displays = (await screens.getDisplays()).map(normalizeDisplay);
      applyDisplayList(displays);
      set({ isLoading: false, scanStatus: 'ok' });
      logger.debug('Displays refreshed', { count: displays.length });
    } catch (error) {
      logger.error('Failed to refresh displays', error);
      set({ isLoading: false, scanStatus: 'failed' });
    }
  }

  function onDisplayAdded(added: DisplayRecord): void {
    const { displays } = get();
    const index = displays.findIndex(({ id }) => id === added.id);
    applyDisplayList(index === -1 ? [...displays, added] : displays.with(index, added));
  }

  function onDisplayRemoved(displayId: number): void {
    applyDisplayList(get().displays.filter(({ id }) => id !== displayId));
  }

  return {
    refreshDisplays,
    onDisplayAdded,
    onDisplayRemoved,
    swapAmbiguousOutputs,
    /** Of two screens that were plugged in together, only one is asked about at a time. */
    askAboutNextScreen: () => applyDisplayList(get().displays),
  };
}
