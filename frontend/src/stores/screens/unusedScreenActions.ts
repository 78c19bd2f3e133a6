import { createRendererLogger } from '@/utils/logger';
import type { GetDisplaysState, SetDisplaysState } from './displaysState';
import { matchesDontUse } from './outputRecords';

const logger = createRendererLogger('DisplayOutputStore');

/** What the operator can say about a screen without giving it a role. */
export function createUnusedScreenActions(set: SetDisplaysState, get: GetDisplaysState) {
  function pendingUnlessAmong(displayIds: readonly number[]) {
    const { pendingNewDisplay } = get();
    return pendingNewDisplay && displayIds.includes(pendingNewDisplay.id) ? null : pendingNewDisplay;
  }

  /** A screen in use is not among them: it must find its output again when its cable comes loose. */
  function askAboutScreensLater(displayIds: readonly number[]): void {
    const isInUse = (id: number) => get().outputs.some(({ displayId }) => displayId === id);
    const asked = get().displays.filter(({ id }) => displayIds.includes(id) && !isInUse(id));
    const others = get().askLaterDisplays.filter(({ id }) => !asked.some((display) => display.id === id));

    set({ askLaterDisplays: [...others, ...asked], pendingNewDisplay: pendingUnlessAmong(displayIds) });
  }

  function setScreenToDontUse(displayId: number): void {
    const display = get().displays.find(({ id }) => id === displayId);
    if (!display) {
      logger.warn('setScreenToDontUse: display not found', { displayId });
      return;
    }

    const outputs = get().outputs.filter((output) => output.displayId !== displayId);
    const { fingerprint, hardwareId, bounds } = display;

    const isShared = [...outputs, ...get().displays].some(
      (other) => other !== display && other.hardwareId === hardwareId,
    );

    // Without a hardware id of its own the screen could not be told from its twin, which would go dark with it.
    if (!hardwareId || isShared) {
      const otherUnnamed = get().unnamedDontUseScreens.filter(({ id }) => id !== displayId);
      set({
        outputs,
        unnamedDontUseScreens: [...otherUnnamed, { id: displayId, fingerprint, hardwareId, bounds }],
      });
      askAboutScreensLater([displayId]);
      logger.debug("Screen without a hardware ID set to Don't use for now");
      return;
    }

    const others = get().dontUseScreens.filter((entry) => !matchesDontUse(entry, display));
    set({
      outputs,
      dontUseScreens: [...others, { fingerprint, hardwareId }],
      pendingNewDisplay: pendingUnlessAmong([displayId]),
    });
    logger.debug("Screen set to Don't use");
  }

  return {
    askAboutScreensLater,
    setScreenToDontUse,
    forgetAllScreens: () =>
      set({
        outputs: [],
        dontUseScreens: [],
        unnamedDontUseScreens: [],
        askLaterDisplays: [],
      }),
    clearPendingNewDisplay: () => set({ pendingNewDisplay: null }),
    acknowledgeNewDisplays() {
      if (get().newDisplayFingerprints.length > 0) set({ newDisplayFingerprints: [] });
    },
  };
}
