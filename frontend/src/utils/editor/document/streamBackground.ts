/*
 * Converts between the background setting of an online layout and the marked nodes that represent
 * it among the layout's main nodes. One direction reads the setting back from the nodes' kind and
 * geometry, the other builds a band from the full-cover nodes of a screen layout. After an edit,
 * the two are chained: the old band is read for its settings and a new one is built from the
 * changed screen layout.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetLayoutSet } from '@shared/presets/document';
import { isFullCoverNode } from '@shared/presets/fullCover';
import { mainLayoutOf } from '@shared/presets/layouts/layoutIds';
import { mintNodeId, type PresetNode } from '@shared/presets/node';
import { layerBaseZIndex, sortNodesByZIndex } from '@shared/presets/stacking';
import { outputCanvasBackground } from '@shared/presets/style/canvasBackground';
import { clamp } from '@shared/utils/clamp';
import { shallow } from 'zustand/shallow';
import { copiesOf } from './newNodes';

/** The band in which an online layout repeats the background of its screen layout. */
export interface CloneBand {
  heightPercentage: number;
  opacity: number;
  position: NonNullable<PresetNode['streamBandPosition']>;
}

export type StreamBackground =
  | { type: 'transparent' }
  | { type: 'color'; color: string }
  | { type: 'clone-main'; cloneSettings: CloneBand };

export const defaultStreamBandColor = '#000000';
export const defaultCloneBand: CloneBand = { heightPercentage: 30, opacity: 1, position: 'bottom' };

export const isStreamBackgroundNode = (node: PresetNode): boolean => node.streamBackgroundKind !== undefined;

export function makeStreamColorNode(color: string): PresetNode {
  return {
    id: mintNodeId('stream'),
    type: 'shape',
    x: 0,
    y: 0,
    width: 1,
    height: 1,
    zIndex: layerBaseZIndex('background'),
    shapeType: 'rectangle',
    fill: color,
    cornerRadius: 0,
    streamBackgroundKind: 'color',
  };
}

function bandPositionOf({ y, height, streamBandPosition }: PresetNode): CloneBand['position'] {
  // The tolerance absorbs rounding in the fractions. A height of 0.3 at y 0.7 reaches only the
  // bottom, but a full-height band reaches both ends, so only the stored position can tell what
  // was chosen.
  const [reachesTop, reachesBottom] = [y <= 0.001, y + height >= 0.999];
  if (reachesTop && reachesBottom) return streamBandPosition ?? defaultCloneBand.position;
  if (reachesTop) return 'top';
  return reachesBottom ? 'bottom' : 'center';
}

function cloneBandFromNode(node: PresetNode): CloneBand {
  return {
    heightPercentage: clamp(Math.round(node.height * 100), 20, 100),
    opacity: node.opacity ?? 1,
    position: bandPositionOf(node),
  };
}

export function streamBackgroundOf(nodes: readonly PresetNode[]): StreamBackground {
  // A band wins over a color plate if both exist. Its first node speaks for all its layers, since
  // buildCloneMainBand gives them the same height, position and opacity.
  const band = nodes.find((node) => node.streamBackgroundKind === 'clone-main');
  if (band) return { type: 'clone-main', cloneSettings: cloneBandFromNode(band) };

  const plate = nodes.find((node) => node.streamBackgroundKind === 'color');
  return plate ? { type: 'color', color: plate.fill ?? defaultStreamBandColor } : { type: 'transparent' };
}

function backdropsOf(mainNodes: readonly PresetNode[], canvas: CanvasSize): PresetNode[] {
  return sortNodesByZIndex(mainNodes).filter((node) => isFullCoverNode(node, canvas));
}

export function buildCloneMainBand(
  mainNodes: readonly PresetNode[],
  band: CloneBand,
  canvasBackground: string,
  canvas: CanvasSize,
): PresetNode[] {
  const height = clamp(band.heightPercentage, 20, 100) / 100;
  // At a height of 0.3, center starts at 0.35 and bottom at 0.7.
  const y = { top: 0, center: (1 - height) / 2, bottom: 1 - height }[band.position];
  const backdrops = backdropsOf(mainNodes, canvas);
  // With no full-cover node to copy, a plate in the canvas background takes their place, so there
  // is still a marked node from which the setting can be read.
  const layers =
    backdrops.length > 0
      ? copiesOf(backdrops)
      : [makeStreamColorNode(outputCanvasBackground(canvasBackground))];

  // The last layer sits at the base z-index and earlier ones below it: three layers get base - 2,
  // base - 1 and base. The position is stored only at full height, where y no longer reveals it.
  return layers.map((node, index) => ({
    ...node,
    x: 0,
    y,
    width: 1,
    height,
    // A crop cut for the whole canvas would be squeezed into the band.
    crop: undefined,
    zIndex: layerBaseZIndex('background') - (layers.length - 1 - index),
    opacity: clamp(band.opacity, 0, 1),
    streamBackgroundKind: 'clone-main',
    ...(height === 1 && { streamBandPosition: band.position }),
  }));
}

/** The layouts after a change, with each band built anew, as it was set, whose screen background has changed. */
export function withBandsFollowing(
  before: PresetLayoutSet,
  after: PresetLayoutSet,
  canvasBackground: string,
  canvas: CanvasSize,
): PresetLayoutSet {
  const layouts = { ...after };

  for (const [id, layout] of Object.entries(after)) {
    const [old = [], source = []] = [before, after].map((set) => set[mainLayoutOf(id)]?.mainNodes);
    const background = streamBackgroundOf(layout.mainNodes);
    // Shallow compares the backdrops one by one by identity. Editing another node leaves the band
    // alone as long as untouched nodes remain the same objects; replacing or reordering a backdrop
    // rebuilds it.
    const isStale =
      old !== source &&
      background.type === 'clone-main' &&
      !shallow(backdropsOf(old, canvas), backdropsOf(source, canvas));
    if (!isStale) continue;

    const band = buildCloneMainBand(source, background.cloneSettings, canvasBackground, canvas);
    // The old background nodes must go first, or each rebuild would add another set of layers.
    const design = layout.mainNodes.filter((node) => !isStreamBackgroundNode(node));
    layouts[id] = { ...layout, mainNodes: [...band, ...design] };
  }
  return layouts;
}
