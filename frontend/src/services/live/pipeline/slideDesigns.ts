/*
 * Works out what a slide looks like on the projector and on the stream. A merge that came with the
 * slide is used if it can be; otherwise the presets are resolved and filled with the slide's
 * content. A pack may name a separate preset for the stream, and both ways check for it. An error
 * in either way ends in empty designs, so callers always get a pair.
 */
import type { LiveSlide } from '@shared/frames/liveSlide';
import type { PresetDocument } from '@shared/presets/document';
import type { MergedSlideData } from '@shared/presets/merge/mergedData';
import { getStreamVariantId } from '@/stores/presets/packTokens';
import { PresetResolver } from '@/stores/presets/presetResolver';
import { usePresetStore } from '@/stores/presets/presetStore';
import { fillPreset } from '@/stores/presets/slideMerge';
import { createRendererLogger } from '@/utils/logger';
import { warnUnmatchedRoles } from './presetNotices';

export type Design = Pick<PresetDocument, 'nodes' | 'canvasBackground' | 'canvasSize'>;

/** A slide's content in its preset, for the projector and for the stream. */
export interface SlideDesigns {
  main: Design;
  stream: Design;
}

const EMPTY_DESIGNS: SlideDesigns = { main: { nodes: [] }, stream: { nodes: [] } };

const logger = createRendererLogger('Presenter');

/** Never rejects: a design that fails clears the screens, which is better than leaving stale words on them. */
export async function resolveSlideDesigns(slide: LiveSlide, slideId: string): Promise<SlideDesigns> {
  // A media slide's picture is added when its frames are built, so it needs no preset here.
  if (slide.kind === 'media') return EMPTY_DESIGNS;

  try {
    // A merge without nodes counts as none, and the slide is merged afresh.
    const eager = slide.mergedData?.nodes.length ? applyEagerMerge(slide, slide.mergedData) : null;
    return eager ?? (await mergeContent(slide, slideId));
  } catch (error) {
    const context = {
      stage: 'Presenter.merge.nonFatal',
      slideId,
      kind: slide.kind,
      presetId: slide.presetId,
    };
    logger.error('Failed to merge preset data, clearing slide output', error, context);
    return EMPTY_DESIGNS;
  }
}

/** The timeline's ready-made merge knows nothing of a pack's stream variant, so such a slide is merged afresh. */
function applyEagerMerge(slide: LiveSlide, merged: MergedSlideData): SlideDesigns | null {
  // Looks in the cache only, so the preset may be undefined, and the canvas size with it.
  const preset = usePresetStore.getState().presetCache.get(merged.presetId ?? slide.presetId);
  if (streamVariantFor(preset)) return null;

  const canvasSize = preset?.canvasSize;
  return {
    main: { nodes: merged.nodes, canvasBackground: merged.canvas, canvasSize },
    stream: { nodes: merged.streamNodes, canvasSize },
  };
}

async function mergeContent(slide: LiveSlide, slideId: string): Promise<SlideDesigns> {
  const presets = await resolveMultiOutputPresets(slide);
  if (!slide.payload) {
    const { kind, presetId, layout } = slide;
    const context = { slideId, kind, presetId, layout };
    logger.warn('Skipping content merge for slide without stored payload', context);
  }

  // Only the roles left over on MAIN are reported; those of the stream are dropped.
  const main = fillPreset(presets.main, slide);
  warnUnmatchedRoles(presets.main.id, main.unmatchedRoles);
  return { main: main.preset, stream: fillPreset(presets.stream, slide).preset };
}

async function resolveMultiOutputPresets(slide: LiveSlide) {
  // MAIN has to be resolved first, because its preset tells whether there is a stream variant.
  const main = await PresetResolver.resolve(slide, 'MAIN');
  const variantId = streamVariantFor(main);
  if (!variantId) return { main, stream: await PresetResolver.resolve(slide, 'STREAM') };

  logger.info('Using pack stream variant', { presetId: slide.presetId, variantId });
  // The variant is a preset of its own, so it is resolved under its own id and for MAIN, not as
  // the STREAM side of the slide's preset.
  return { main, stream: await PresetResolver.resolve({ ...slide, presetId: variantId }, 'MAIN') };
}

function streamVariantFor(preset: PresetDocument | undefined): string | undefined {
  const variantId = getStreamVariantId(preset);
  // A preset that names itself as its variant has none: for preset p, a variant id of p gives
  // undefined and p2 gives p2.
  return variantId === preset?.id ? undefined : variantId;
}
