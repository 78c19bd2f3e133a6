import type { PresetDocument } from '@shared/presets/document';
import { livestreamLayoutOf } from '@shared/presets/layouts/layoutIds';
import { PresetLayouts } from '@shared/presets/layouts/presetLayouts';
import { resolveScriptureLayout } from '@shared/presets/layouts/scriptureLayout';
import type { PresetSlide } from '@shared/presets/library/effectivePreset';
import type { PresetNode } from '@shared/presets/node';
import type { SlideKind, SlideV3 } from '@shared/timeline/slide';
import { getEffectivePresetIdForSlide } from './effectivePreset';
import { loadSlidePreset } from './loadSlidePreset';
import { resolvedPresetCache } from './resolvedPresetCache';

type Output = 'MAIN' | 'STREAM';
type ResolvableSlide = PresetSlide & Partial<Pick<SlideV3, 'id' | 'layout'>>;

const LAYOUT_BY_KIND: Partial<Record<SlideKind, string>> = {
  verse: 'verse',
  passage: 'passage',
  songLyrics: 'lyrics',
  songTitle: 'song-title',
};

/** The narrowed preset does not depend on the slide's text, so slides without an id can share a key. */
function cacheKeyOf(slide: ResolvableSlide, output: Output): string {
  return [slide.id ?? 'unplaced', output, getEffectivePresetIdForSlide(slide), slide.layout].join(':');
}

/** An empty twin stays empty, as in the timeline's merges: the projector's design would cover the camera. */
function nodesFor(preset: PresetDocument, requested: string, output: Output): PresetNode[] {
  const layout = resolveScriptureLayout(requested, preset);
  return PresetLayouts.getMainNodes(preset, output === 'STREAM' ? livestreamLayoutOf(layout) : layout);
}

export const PresetResolver = {
  /** The slide's preset, with the nodes of the slide's layout on that output as its `nodes`. */
  async resolve(slide: ResolvableSlide, output: Output = 'MAIN'): Promise<PresetDocument> {
    const key = cacheKeyOf(slide, output);
    const cached = resolvedPresetCache.get(key);
    if (cached) return cached;

    const { preset, usedLoadFallback } = await loadSlidePreset(slide, slide.id);
    const narrowed = { ...preset, nodes: slide.layout ? nodesFor(preset, slide.layout, output) : [] };

    // A fallback is not kept, so that the real preset is used as soon as it is back.
    if (!usedLoadFallback) resolvedPresetCache.set(key, narrowed);
    return narrowed;
  },

  preload(slide: ResolvableSlide): void {
    void PresetResolver.resolve(slide);
  },

  isCached(slide: ResolvableSlide): boolean {
    return resolvedPresetCache.get(cacheKeyOf(slide, 'MAIN')) !== undefined;
  },

  invalidate(slideId: string): void {
    for (const key of resolvedPresetCache.getStats().keys) {
      const isOfSlide = key === slideId || key.startsWith(`${slideId}:`) || key.startsWith(`${slideId}-`);
      if (isOfSlide) resolvedPresetCache.invalidate(key);
    }
  },

  invalidateAll: resolvedPresetCache.invalidateAll,

  inferLayoutFromKind(kind: SlideKind, output: Output = 'MAIN'): string | undefined {
    if (kind === 'preset' || kind === 'media') return undefined;

    const layout = LAYOUT_BY_KIND[kind] ?? 'body';
    return output === 'STREAM' ? livestreamLayoutOf(layout) : layout;
  },
};
