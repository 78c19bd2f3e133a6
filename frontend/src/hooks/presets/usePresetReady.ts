import type { PresetDocument } from '@shared/presets/document';
import { useEffect, useState } from 'react';
import { usePresetStore } from '@/stores/presets/presetStore';

/** Loads a preset and follows its edits. A load that failed also counts as ready: nothing more will come. */
export function usePresetReady(presetId: string): { isReady: boolean; preset: PresetDocument | undefined } {
  const preset = usePresetStore((state) => state.presetCache.get(presetId));
  const [failedId, setFailedId] = useState<string>();

  useEffect(() => {
    if (preset) return;

    void usePresetStore
      .getState()
      .getPreset(presetId)
      .then((loaded) => loaded ?? setFailedId(presetId));
  }, [presetId, preset]);

  return { isReady: preset !== undefined || failedId === presetId, preset };
}
