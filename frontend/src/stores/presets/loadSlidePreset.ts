import { buildBuiltInPreset } from '@shared/presets/builtIn/builtInPresets';
import type { PresetDocument } from '@shared/presets/document';
import { isUsablePreset, type PresetSlide, slotKindOfSlide } from '@shared/presets/library/effectivePreset';
import { createRendererLogger } from '@/utils/logger';
import { getEffectivePresetIdForSlide } from './effectivePreset';
import { usePresetStore } from './presetStore';

export interface LoadedSlidePreset {
  preset: PresetDocument;
  presetId: string;
  /** The slide's preset could not be loaded, and this is the built-in one. */
  usedLoadFallback: boolean;
}

const RETRY_DELAY_MS = 15_000;
const LOG_WINDOW_MS = 60_000;

const log = createRendererLogger('PresetResolution');

/** Failed loads, so that a broken preset does not cost a load for each slide. A new catalogue voids them. */
const failedLoads = new Map<string, { retryAt: number; catalog: unknown }>();

async function loadUnlessFailing(presetId: string): Promise<PresetDocument | null> {
  const { catalog, presetCache, getPreset } = usePresetStore.getState();
  const failure = failedLoads.get(presetId);
  const isHeldBack = failure?.catalog === catalog && Date.now() < failure.retryAt;
  if (isHeldBack) return presetCache.get(presetId) ?? null;

  const preset = await getPreset(presetId);
  if (!preset) failedLoads.set(presetId, { retryAt: Date.now() + RETRY_DELAY_MS, catalog });
  return preset;
}

/** The preset a slide is drawn through. Never fails: the last resort is the built-in one of its kind. */
export async function loadSlidePreset(slide: PresetSlide, slideId?: string): Promise<LoadedSlidePreset> {
  const presetId = getEffectivePresetIdForSlide(slide);
  if (slide.presetId && !isUsablePreset(usePresetStore.getState().catalog, slide.presetId)) {
    const details = { slideId, presetId: slide.presetId, fallback: presetId };
    log.once(`missing:${slide.presetId}`, 'warn', 'Slide preset missing, using fallback', details);
  }

  const preset = await loadUnlessFailing(presetId);
  if (preset) return { preset, presetId, usedLoadFallback: false };

  const builtIn = buildBuiltInPreset(slotKindOfSlide(slide));
  log.throttle('built-in', LOG_WINDOW_MS, 'warn', 'Preset could not be loaded, using built-in', {
    slideId,
    presetId,
  });
  return { preset: builtIn, presetId: builtIn.id, usedLoadFallback: true };
}
