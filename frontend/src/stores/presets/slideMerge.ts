import { canvasSizeOf } from '@shared/presets/canvas';
import type { PresetDocument } from '@shared/presets/document';
import { PresetLayouts } from '@shared/presets/layouts/presetLayouts';
import { narrowToLayout, resolveScriptureLayout } from '@shared/presets/layouts/scriptureLayout';
import { type MergeResult, mergeContentIntoPreset } from '@shared/presets/merge/mergeContent';
import type { MergedSlideData } from '@shared/presets/merge/mergedData';
import type { PresetNode } from '@shared/presets/node';
import type { PackTokens } from '@shared/presets/packs/presetPack';
import { createRendererLogger } from '@/utils/logger';
import { payloadToContent } from '@/utils/timeline/payloadToContent';
import { getPackTokens } from './packTokens';

type MergeableSlide = Parameters<typeof payloadToContent>[0];

export interface MergedLayouts {
  main: PresetNode[];
  /** The livestream twin; empty when it has no nodes. */
  online: PresetNode[];
  canvas: string;
  presetVersion: string;
}

const LOG_WINDOW_MS = 60_000;

const log = createRendererLogger('PresetMerge');

const mergeSources = new WeakMap<MergedSlideData, { preset: PresetDocument; tokens: PackTokens | null }>();

/** Fills a preset that was narrowed to one layout. Where the slide has nothing to put in, it stays as designed. */
export function fillPreset(
  preset: PresetDocument,
  slide: MergeableSlide,
  keepEmptyFillable = false,
): MergeResult {
  const hasContent = slide.payload && (slide.kind !== 'preset' || slide.payload.fields.length > 0);
  if (!hasContent) return { preset, mergedNodes: [], unmatchedRoles: [], warnings: [] };

  return mergeContentIntoPreset(preset, payloadToContent(slide), {
    packTokens: getPackTokens(preset),
    canvasSize: canvasSizeOf(preset),
    keepEmptyFillable,
  });
}

/** A slide's text in its layout and that layout's twin; none without a payload, or without the layout. */
export function buildMergedData(
  preset: PresetDocument,
  slide: MergeableSlide,
  keepEmptyFillable = false,
): MergedLayouts | undefined {
  const { layout, payload } = slide;
  if (!payload || !layout || !PresetLayouts.getLayout(preset, resolveScriptureLayout(layout, preset))) {
    return undefined;
  }

  const fill = (output: 'MAIN' | 'STREAM') =>
    fillPreset(narrowToLayout(preset, layout, output), slide, keepEmptyFillable);
  const main = fill('MAIN');
  for (const warning of main.warnings) log.throttle(warning, LOG_WINDOW_MS, 'warn', warning);

  return {
    main: main.preset.nodes,
    online: fill('STREAM').preset.nodes,
    canvas: preset.canvasBackground ?? '#000000',
    presetVersion: preset.version ?? '3.0',
  };
}

/** What the timeline keeps as a slide's `mergedData`. */
export function mergeSlideForTimeline(
  preset: PresetDocument,
  slide: MergeableSlide,
  presetId = preset.id,
): MergedSlideData | undefined {
  const merged = buildMergedData(preset, slide);
  if (!merged) return undefined;

  const data = {
    nodes: merged.main,
    streamNodes: merged.online,
    canvas: merged.canvas,
    presetId,
    mergedAt: Date.now(),
  };
  mergeSources.set(data, { preset, tokens: getPackTokens(preset) });
  return data;
}

/** Whether a merge was made from this very copy of the preset, with the tokens its pack has now. */
export function wasMergedFrom(
  data: MergedSlideData | undefined,
  preset: PresetDocument | undefined,
): boolean {
  const source = data && mergeSources.get(data);
  return source !== undefined && source.preset === preset && source.tokens === getPackTokens(preset);
}
