import { type CanvasSize, canvasSizeForSave, canvasSizeOf } from '@shared/presets/canvas';
import {
  type ConfidenceTarget,
  categoryOf,
  type PresetCategory,
  type PresetDocument,
  type PresetLayoutSet,
} from '@shared/presets/document';
import { isLivestreamLayout, LAYOUTS_BY_CATEGORY, primaryLayoutFor } from '@shared/presets/layouts/layoutIds';
import { listLayoutPages, mapLayoutPages } from '@shared/presets/layouts/layoutPages';
import { PresetLayouts } from '@shared/presets/layouts/presetLayouts';
import type { PresetNode } from '@shared/presets/node';
import { fullRoundCornerRadius } from '@shared/presets/style/shapes';
import { withThemeLock } from './themeNodes';

export const NEW_PRESET_NAME = 'New Preset';

/** The part of a preset that the editor changes. Never changed in place, so history can share it. */
export interface Design {
  presetName: string;
  category: PresetCategory;
  /** "transparent" or a six-digit hex colour. */
  canvasBackground: string;
  canvasSize: CanvasSize;
  themeId: string;
  confidenceTargetType: ConfidenceTarget;
  layouts: PresetLayoutSet;
}

const DESIGN_FIELDS = [
  'presetName',
  'category',
  'canvasBackground',
  'canvasSize',
  'themeId',
  'confidenceTargetType',
  'layouts',
] as const satisfies (keyof Design)[];

export function isSameDesign(a: Design, b: Design): boolean {
  return DESIGN_FIELDS.every((field) => a[field] === b[field]);
}

/** Grey is how older documents said "no background". */
export function normalizeCanvasBackground(stored: string | undefined): string {
  const color = stored?.toLowerCase().replace(/^#/, '') ?? '';
  if (color === 'black') return '#000000';
  if (color === 'white' || color === 'ffffff') return '#FFFFFF';

  return /^[\da-f]{6}$/.test(color) && color !== '808080' ? `#${color}` : 'transparent';
}

/** Older documents drew a circle as a square with fully round corners. */
function squareToCircle(node: PresetNode, canvas: CanvasSize): PresetNode {
  if (node.type !== 'shape' || (node.shapeType ?? 'rectangle') !== 'rectangle') return node;

  const width = node.width * canvas.width;
  const height = node.height * canvas.height;
  const side = Math.min(width, height);
  const isRound = side > 0 && Math.abs(width - height) <= 1 + 1e-6 && (node.cornerRadius ?? 0) >= side / 2;

  return isRound ? { ...node, shapeType: 'circle', cornerRadius: fullRoundCornerRadius } : node;
}

/** A `blob:` address died with the page that made it. */
const isInvalidVideo = (node: PresetNode) => node.videoSrc?.startsWith('blob:') === true;

export function invalidVideosOf(preset: PresetDocument): PresetNode[] {
  return listLayoutPages(preset.layouts)
    .flatMap((page) => page.nodes)
    .filter(isInvalidVideo);
}

/** Takes a preset whose layouts are complete, as the preset store hands them out. */
export function designOf(preset: PresetDocument): Design {
  const canvasSize = canvasSizeOf(preset);

  return {
    presetName: preset.name,
    category: categoryOf(preset),
    canvasBackground: normalizeCanvasBackground(preset.canvasBackground),
    canvasSize,
    themeId: preset.themeId ?? 'standard',
    confidenceTargetType: preset.targetType ?? 'verse',
    layouts: mapLayoutPages(preset.layouts ?? {}, (nodes) =>
      nodes
        .filter((node) => !isInvalidVideo(node))
        .map((node) => withThemeLock(squareToCircle(node, canvasSize))),
    ),
  };
}

export function openingLayoutOf(design: Design): string {
  return PresetLayouts.getAvailableLayouts(design)[0] ?? primaryLayoutFor(design.category);
}

function looseNodesOf(design: Design): PresetNode[] {
  const candidates = [primaryLayoutFor(design.category), ...LAYOUTS_BY_CATEGORY[design.category]];
  const layout = candidates.find((id) => !isLivestreamLayout(id) && PresetLayouts.hasLayout(design, id));

  return layout ? PresetLayouts.getMainNodes(design, layout) : [];
}

/** The fields that a save writes. A blank name leaves the stored one alone. */
export function saveRecordOf(design: Design): Omit<PresetDocument, 'id' | 'name'> & { name?: string } {
  const name = design.presetName.trim();

  return {
    ...(name && { name }),
    nodes: looseNodesOf(design),
    canvasBackground: normalizeCanvasBackground(design.canvasBackground),
    canvasSize: canvasSizeForSave(design.canvasSize),
    themeId: design.themeId,
    version: '3.0',
    category: design.category,
    layouts: design.layouts,
    ...(design.category === 'confidence' && { targetType: design.confidenceTargetType }),
  };
}
