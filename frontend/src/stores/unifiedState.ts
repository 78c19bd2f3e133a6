import type { BibleSlice } from './bible/bibleSlice';
import type { PresentationSlices } from './live/presentationSlices';
import type { MediaSlice } from './media/mediaState';
import type { PresetPacksSlice } from './presets/presetPacksSlice';
import type { NavigationSlice } from './timeline/navigationSlice';
import type { TimelineSlice } from './timeline/timelineSlice';
import type { WorkspaceSlices } from './workspace/workspaceSlices';

/** Everything in the page's main store. Each area adds its slices here and in `unifiedStore.ts`. */
export interface UnifiedState extends BibleSlice, WorkspaceSlices, PresentationSlices {
  presetPacks: PresetPacksSlice;
  timeline: TimelineSlice;
  navigation: NavigationSlice;
  media: MediaSlice;
  resetAll(): void;
}

/** Merges top-level members into the state. Returning the state itself changes nothing. */
export type SetState = (
  change: Partial<UnifiedState> | ((state: UnifiedState) => Partial<UnifiedState>),
) => void;

export type GetState = () => UnifiedState;
