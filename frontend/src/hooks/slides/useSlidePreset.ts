import type { PresetDocument } from '@shared/presets/document';
import { slideEffectivePresetId } from '@shared/presets/library/effectivePreset';
import type { SlideV3 } from '@shared/timeline/slide';
import { usePresetStore } from '@/stores/presets/presetStore';
import { usePresetReady } from '../presets/usePresetReady';

/** The design that a slide is drawn with; nothing until it has loaded. */
export function useSlidePreset(slide: SlideV3): PresetDocument | undefined {
  return usePresetReady(usePresetStore((state) => slideEffectivePresetId(slide, state))).preset;
}
