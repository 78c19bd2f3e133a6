import type { PresetDocument } from '@shared/presets/document';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { useEffect } from 'react';
import {
  backgroundKey,
  requestBakedBackground,
  useBakedBackgrounds,
} from '@/services/thumbnails/bakedBackgrounds';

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

  useEffect(() => {
    if (presetId && preset && layout && status === 'idle')
      void requestBakedBackground(presetId, preset, layout);
  }, [presetId, preset, layout, status]);

  return { src: background?.url ? toLoadableUrl(background.url) : null, status };
}
