/*
 * Makes one batch loader when the component mounts, has it fetch presets through the preset store,
 * and stops it on unmount.
 */
import { useEffect, useMemo } from 'react';
import { createPresetBatchLoader, type PresetBatchLoader } from '@/services/presetManager/presetBatchLoader';
import { usePresetStore } from '@/stores/presets/presetStore';

/** One loader for the cards of a grid. */
export function usePresetBatchLoader(): PresetBatchLoader {
  const loader = useMemo(() => createPresetBatchLoader((id) => usePresetStore.getState().getPreset(id)), []);

  useEffect(() => loader.stop, [loader]);
  return loader;
}
