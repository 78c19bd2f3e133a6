import { createRenditionSlice, type RenditionSlice } from '../screens/renditionSlice';
import type { GetState, SetState } from '../unifiedState';
import { createLiveSlice, type LiveSlice } from './liveSlice';
import { createOutputsSlice, type OutputsSlice } from './outputsSlice';

export interface PresentationSlices {
  /** Has no reset: the screens keep their picture whatever happens to the rest of the store. */
  outputs: OutputsSlice;
  live: LiveSlice;
  renderQuality: RenditionSlice;
}

export function createPresentationSlices(set: SetState, get: GetState): PresentationSlices {
  return {
    outputs: createOutputsSlice(set, get),
    live: createLiveSlice(set),
    renderQuality: createRenditionSlice(set),
  };
}
