import type { PresetDocument } from '@shared/presets/document';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { useEffect } from 'react';
import {
  backgroundKey,
  requestBakedBackground,
  useBakedBackgrounds,
} from '@/services/thumbnails/bakedBackgrounds';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** The picture of a layout without its text, which is made on first need. `src` is ready for an element. */
export function useBakedPresetBackground(
  presetId: string | undefined,
  preset: PresetDocument | null | undefined,
  layout: string | undefined,
) {
  const background = useBakedBackgrounds((all) =>
    presetId && layout ? all[backgroundKey(presetId, layout)] : undefined,
  );
  const status = background?.status ?? 'idle';

  // No card's background is worth starting the oven before the service is open.
  const isDue = useUnifiedStore((state) => status === 'idle' && state.init.status === 'ready');

  useEffect(() => {
    if (isDue && presetId && preset && layout) void requestBakedBackground(presetId, preset, layout);
  }, [isDue, presetId, preset, layout]);

  return { src: background?.url ? toLoadableUrl(background.url) : null, status };
}
