import type { SlotKind } from '@shared/presets/builtIn/builtInIds';
import { resolveEffectivePresetId } from '@shared/presets/library/effectivePreset';
import { usePresetStore } from '@/stores/presets/presetStore';

/** The content's own preset while it exists, else the default of its kind. */
export function useEffectivePresetId(kind: SlotKind, ownPresetId?: string | null): string {
  return usePresetStore((state) => resolveEffectivePresetId(state, kind, ownPresetId));
}
