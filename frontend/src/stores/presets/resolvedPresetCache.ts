/*
 * Keeps narrowed presets in one map for the whole page, and starts listening to the preset store
 * as soon as it is imported.
 */
import type { PresetDocument } from '@shared/presets/document';
import { changedPresetIds } from './presetState';
import { usePresetStore } from './presetStore';

const entries = new Map<string, PresetDocument>();

/** Presets narrowed to one slide's layout. Every key begins with the slide's id. */
export const resolvedPresetCache = {
  get: (key: string) => entries.get(key),
  set: (key: string, preset: PresetDocument) => void entries.set(key, preset),
  invalidate: (key: string) => void entries.delete(key),
  invalidateAll: () => entries.clear(),
  getStats: () => ({ size: entries.size, keys: [...entries.keys()] }),
};

// A key begins with a slide's id, so entries cannot be picked out by preset.
usePresetStore.subscribe((state, previous) => {
  if (changedPresetIds(state, previous).length > 0) entries.clear();
});
