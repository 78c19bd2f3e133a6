/*
 * Puts together the part of the store that concerns the live show and its screens. The slices
 * share one `set` and `get`, and the three that make up `renderQuality` are spread into a single
 * object, so a name used by two of them would go to the later one.
 */
import { createPerformanceModeSlice, type PerformanceModeSlice } from '../screens/performanceModeSlice';
import { createRenderQualitySlice, type RenderQualitySlice } from '../screens/renderQualitySlice';
import { createRenditionSlice, type RenditionSlice } from '../screens/renditionSlice';
import type { GetState, SetState } from '../unifiedState';
import { selectIsPresentingLive } from './liveSelectors';
import { createLiveSlice, type LiveSlice } from './liveSlice';
import { createOutputsSlice, type OutputsSlice } from './outputsSlice';

export interface PresentationSlices {
  /** Has no reset: the screens keep their picture whatever happens to the rest of the store. */
  outputs: OutputsSlice;
  live: LiveSlice;
  renderQuality: RenderQualitySlice & RenditionSlice & PerformanceModeSlice;
}

export function createPresentationSlices(set: SetState, get: GetState): PresentationSlices {
  // Reads the store anew on each call, so the slices that receive it see the present state, not
  // that of their creation.
  const isShowLive = () => selectIsPresentingLive(get());

  return {
    outputs: createOutputsSlice(set, get),
    live: createLiveSlice(set),
    renderQuality: {
      ...createRenderQualitySlice(set, get, isShowLive),
      ...createRenditionSlice(set),
      ...createPerformanceModeSlice(set, get, isShowLive),
    },
  };
}
