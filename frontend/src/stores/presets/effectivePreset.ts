import type { SlotKind } from '@shared/presets/builtIn/builtInIds';
import {
  type PresetSlide,
  resolveEffectivePresetId,
  sharedPresetId,
  slideEffectivePresetId,
} from '@shared/presets/library/effectivePreset';
import { usePresetStore } from './presetStore';

/** The preset that content of a kind is drawn through now. */
export function getEffectivePresetId(kind: SlotKind, ownPresetId?: string | null): string {
  return resolveEffectivePresetId(usePresetStore.getState(), kind, ownPresetId);
}

/** The preset that new content stores: the one that it was given, though that may still be on its way to this computer. */
export function presetIdToStore(kind: SlotKind, ownPresetId?: string | null): string {
  return sharedPresetId(usePresetStore.getState().catalog, ownPresetId || getEffectivePresetId(kind));
}

export function getEffectivePresetIdForSlide(slide: PresetSlide): string {
  return slideEffectivePresetId(slide, usePresetStore.getState());
}
