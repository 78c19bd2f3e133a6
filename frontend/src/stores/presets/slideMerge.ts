import { canvasSizeOf } from '@shared/presets/canvas';
import type { PresetDocument } from '@shared/presets/document';
import { livestreamLayoutOf } from '@shared/presets/layouts/layoutIds';
import { PresetLayouts } from '@shared/presets/layouts/presetLayouts';
import { narrowToLayout, resolveScriptureLayout } from '@shared/presets/layouts/scriptureLayout';
import { type MergeResult, mergeContentIntoPreset } from '@shared/presets/merge/mergeContent';
import type { MergedSlideData } from '@shared/presets/merge/mergedData';
import type { PresetNode } from '@shared/presets/node';
import type { PackTokens } from '@shared/presets/packs/presetPack';
import { nodeRoleOf } from '@shared/presets/roles/textRole';
import { outputCanvasBackground } from '@shared/presets/style/canvasBackground';
import { createRendererLogger } from '@/utils/logger';
import { payloadToContent, songFactsOf } from '@/utils/timeline/payloadToContent';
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

interface MergeSource {
  preset: PresetDocument;
  tokens: PackTokens | null;
  songFacts: string;
}

const mergeSources = new WeakMap<MergedSlideData, MergeSource>();

/** The facts of the song for which the slide's design has a box. */
function shownSongFacts(preset: PresetDocument, slide: MergeableSlide): string {
  const facts = songFactsOf(slide);
  if (facts.length === 0 || !slide.layout) return '';

  const { layout } = slide;
  const nodes = [layout, livestreamLayoutOf(layout)].flatMap((id) => PresetLayouts.getMainNodes(preset, id));
  return JSON.stringify(facts.filter(({ role }) => nodes.some((node) => nodeRoleOf(node) === role)));
}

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
    canvas: outputCanvasBackground(preset.canvasBackground),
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
  mergeSources.set(data, {
    preset,
    tokens: getPackTokens(preset),
    songFacts: shownSongFacts(preset, slide),
  });
  return data;
}

/** Whether the slide's merge was made from this very copy of the preset, with its pack's tokens and its song as they are. */
export function isMergedFrom(
  slide: MergeableSlide & { mergedData?: MergedSlideData },
  preset: PresetDocument | undefined,
): boolean {
  const source = slide.mergedData && mergeSources.get(slide.mergedData);
  return (
    source !== undefined &&
    source.preset === preset &&
    source.tokens === getPackTokens(preset) &&
    source.songFacts === shownSongFacts(source.preset, slide)
  );
}
