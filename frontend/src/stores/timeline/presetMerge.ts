/*
 * Joins slides with their presets ahead of showing them. A slide whose preset is not cached is
 * left without merged data, which marks it as waiting; `selfHeal` then loads the missing presets
 * and merges the slides that still wait for them, including ones it was not called with.
 */
import type { SlideV3 } from '@shared/timeline/slide';
import { getEffectivePresetIdForSlide } from '@/stores/presets/effectivePreset';
import { usePresetStore } from '@/stores/presets/presetStore';
import { mergeSlideForTimeline } from '@/stores/presets/slideMerge';
import { putSlides } from '@/utils/timeline/edits';
import { representLiveSlideIfAmong } from './representLiveSlide';
import { log, type TimelineContext } from './timelineContext';

/**
 * Presets being loaded now. Slides that share one lead to a single load, and an id leaves when the
 * load ends or fails, so a later call can try again.
 */
const selfHealInFlight = new Set<string>();

const isMergeable = (slide: SlideV3) => Boolean(slide.payload && slide.layout);

const awaitsMerge = (slide: SlideV3) => isMergeable(slide) && !slide.mergedData?.nodes.length;

/** Keeps a slide's merge ready, so that going live needs none. An outdated merge never survives this. */
export function mergeWithCachedPreset(slide: SlideV3): SlideV3 {
  if (!isMergeable(slide)) return slide;

  const preset = usePresetStore.getState().presetCache.get(getEffectivePresetIdForSlide(slide));
  // Without a cached preset the old `mergedData` is overwritten with undefined, so `awaitsMerge`
  // picks the slide up.
  return { ...slide, mergedData: preset && mergeSlideForTimeline(preset, slide) };
}

/** Loads the presets that these slides are still waiting for, and merges them when they arrive. */
export function selfHeal(context: TimelineContext, slides: readonly SlideV3[]): void {
  const { presetCache } = usePresetStore.getState();

  for (const presetId of slides.filter(awaitsMerge).map(getEffectivePresetIdForSlide)) {
    if (presetCache.has(presetId) || selfHealInFlight.has(presetId)) continue;

    selfHealInFlight.add(presetId);
    healSlidesOf(context, presetId)
      .catch((error: unknown) => log.warn(`self-heal: getPreset(${presetId}) failed`, error))
      .finally(() => selfHealInFlight.delete(presetId));
  }
}

async function healSlidesOf({ get, current, patch }: TimelineContext, presetId: string): Promise<void> {
  if (!(await usePresetStore.getState().getPreset(presetId))) return;

  // Copied after the wait, since slides may have been edited, removed or given another preset
  // while it loaded.
  const slides = new Map(current().slides);
  const waiting = [...slides.values()].filter(
    (slide) => getEffectivePresetIdForSlide(slide) === presetId && awaitsMerge(slide),
  );
  if (waiting.length === 0) return;

  putSlides({ slides }, waiting.map(mergeWithCachedPreset));
  patch({ slides });
  representLiveSlideIfAmong(
    get,
    waiting.map((slide) => slide.id),
  );
}
