/*
 * Builds the page's main store from its slices and connects what reacts to it. The slices are
 * assembled first, and what restorePersistedState answers becomes the initial state. The
 * subscriptions follow once the store exists, so they hear of later changes and not of that first
 * state.
 */
import { create } from 'zustand';
import { subscribeWithSelector } from 'zustand/middleware';
import { isOvenPage } from '@/utils/pageRoute';
import { createBibleSlice } from './bible/bibleSlice';
import { createPresentationSlices } from './live/presentationSlices';
import { createMediaSlice } from './media/mediaSlice';
import { persistOnChange, restorePersistedState } from './persistence';
import { createPresetPacksSlice } from './presets/presetPacksSlice';
import { resetAllSlices } from './sliceResets';
import { timelineHistoryHooks } from './timeline/historyHooks';
import { createNavigationSlice, followScreens, followTimeline } from './timeline/navigationSlice';
import { createTimelineSlice } from './timeline/timelineSlice';
import { attachTimelineHistory } from './timelineHistory';
import type { UnifiedState } from './unifiedState';
import { createSettingsAndUiSlices } from './workspace/workspaceSlices';

declare global {
  // It has to be var, since let and const would not add the name to the type of globalThis.
  var __unifiedStore: () => UnifiedState;
}

/** The page's main store. Slices receive `set` and `get` and never import this module. */
export const useUnifiedStore = create<UnifiedState>()(
  subscribeWithSelector((set, get) =>
    restorePersistedState({
      ...createBibleSlice(set),
      ...createSettingsAndUiSlices(set, get),
      ...createPresentationSlices(set, get),
      presetPacks: createPresetPacksSlice(set, get),
      timeline: createTimelineSlice(set, get),
      navigation: createNavigationSlice(set, get),
      media: createMediaSlice(set, get),
      resetAll: resetAllSlices,
    }),
  ),
);

// Zustand calls its listeners in the order they were added, so the history sees a change before
// the two followers do.
attachTimelineHistory(useUnifiedStore, timelineHistoryHooks(useUnifiedStore.getState));
useUnifiedStore.subscribe(followTimeline);
useUnifiedStore.subscribe(followScreens);

// The oven reads the same record as the workspace; a write from it would bring back stale settings.
if (!isOvenPage()) {
  persistOnChange(useUnifiedStore);
}

// This is the getter and not a snapshot, so each call reads the state of that moment.
globalThis.__unifiedStore = useUnifiedStore.getState;
