import { create } from 'zustand';

/** The presets that use a photo or video which is no longer there. */
export const useMissingMediaStore = create<{ presetIds: ReadonlySet<string> }>(() => ({
  presetIds: new Set(),
}));
