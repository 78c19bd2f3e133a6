/*
 * Assembles the displays store from its empty state and three groups of actions. The groups share
 * one `set` and `get`, so each sees the changes of the others at once. The persist layer writes a
 * chosen part of the state to local storage.
 */
import { create } from 'zustand';
import { persist, subscribeWithSelector } from 'zustand/middleware';
import { createDisplayListActions } from './displayListActions';
import { type DisplaysState, NO_DISPLAYS } from './displaysState';
import { createOutputActions } from './outputActions';
import { createUnusedScreenActions } from './unusedScreenActions';

type DisplaysStore = DisplaysState &
  ReturnType<typeof createDisplayListActions> &
  ReturnType<typeof createOutputActions> &
  ReturnType<typeof createUnusedScreenActions>;

/**
 * A field that should outlast a restart must be added here. The displays are left out, so the
 * first scan meets an empty list and does not trust old ids.
 */
function savedSetup(state: DisplaysStore) {
  const { outputs, dontUseScreens, unnamedDontUseScreens } = state;
  const { knownDisplayFingerprints, knownDisplayHardwareIds } = state;

  return {
    outputs,
    dontUseScreens,
    unnamedDontUseScreens,
    knownDisplayFingerprints,
    knownDisplayHardwareIds,
  };
}

/** The one authority over which screens are connected and what each shows. The main process keeps no list. */
export const useDisplaysStore = create<DisplaysStore>()(
  subscribeWithSelector(
    persist(
      (set, get) => ({
        ...NO_DISPLAYS,
        ...createDisplayListActions(set, get),
        ...createOutputActions(set, get),
        ...createUnusedScreenActions(set, get),
      }),
      { name: 'orvane-display-outputs', version: 1, partialize: savedSetup },
    ),
  ),
);
