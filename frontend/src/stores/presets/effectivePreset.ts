import type { SlotKind } from '@shared/presets/builtIn/builtInIds';
import {
  type PresetSlide,
  resolveEffectivePresetId,
  slideEffectivePresetId,
} from '@shared/presets/library/effectivePreset';
import { usePresetStore } from './presetStore';

/** The preset that content of a kind is drawn through now. A new slide stores it as its own. */
export function getEffectivePresetId(kind: SlotKind, ownPresetId?: string | null): string {
  return resolveEffectivePresetId(usePresetStore.getState(), kind, ownPresetId);
}

export function getEffectivePresetIdForSlide(slide: PresetSlide): string {
  return slideEffectivePresetId(slide, usePresetStore.getState());
}
