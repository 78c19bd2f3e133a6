import { blendOver, type Rgb } from '@shared/color/contrast';
import type { CanvasSize } from '@shared/presets/canvas';
import { isNodeVisible, type Point, type PresetNode } from '@shared/presets/node';
import { sortNodesByZIndex } from '@shared/presets/stacking';
import {
  type Frame,
  frameOf,
  pointInFrame,
  pointOnCanvas,
  touchesFrame,
  visualBounds,
} from '../geometry/frame';
import { type Pixels, sampleNodeColorAt } from './nodeColor';

const COLUMNS = 16;
const ROWS = 8;

/** The colour behind a point of a text; null where it cannot be told. */
export type Sample = Rgb | null;

export interface Scene {
  nodes: readonly PresetNode[];
  canvas: CanvasSize;
  /** What lies under every node. */
  base: Sample;
  /** Null for a picture that cannot be read, and nothing for one that has not been decoded yet. */
  pixelsOf(source: string): Pixels | null | undefined;
}

export interface Backdrop {
  samples: Sample[];
  pendingSources: string[];
  usedVideoStill: boolean;
}

function samplePoints(box: Frame): Point[] {
  return Array.from({ length: COLUMNS * ROWS }, (_, index) =>
    pointOnCanvas(box, {
      x: (((index % COLUMNS) + 0.5) / COLUMNS) * box.width,
      y: ((Math.floor(index / COLUMNS) + 0.5) / ROWS) * box.height,
    }),
  );
}

/** What is drawn before a text and reaches under its box, from the bottom up. */
function layersUnder(text: PresetNode, box: Frame, { nodes, canvas }: Scene) {
  const order = sortNodesByZIndex(nodes);
  const bounds = visualBounds(box);

  return order
    .slice(0, Math.max(0, order.indexOf(text)))
    .filter((node) => node.type !== 'text' && isNodeVisible(node))
    .map((node) => ({ node, frame: frameOf(node, canvas) }))
    .filter(({ frame }) => touchesFrame(bounds, frame));
}

/** Equal for as long as sampling would give the same backdrop. The text's own look is no part of it. */
export function readabilityCacheKey(text: PresetNode, box: Frame, scene: Scene): string {
  return JSON.stringify([box, scene.base, layersUnder(text, box, scene)]);
}

/** Lays the nodes behind a text over each other, on a grid of points in the box that the text takes. */
export function sampleBackdropBehind(text: PresetNode, box: Frame, scene: Scene): Backdrop {
  const layers = layersUnder(text, box, scene);
  const pending = new Set<string>();
  let usedVideoStill = false;

  function pixelsOf({ type, poster, src, isSvg }: PresetNode) {
    const source = type === 'video' ? poster : !isSvg && src;
    if (!source) return null;

    const pixels = scene.pixelsOf(source);
    if (pixels === undefined) pending.add(source);
    if (pixels && type === 'video') usedVideoStill = true;
    return pixels;
  }

  const samples = samplePoints(box).map((point) =>
    layers.reduce((below: Sample, { node, frame }) => {
      const color = sampleNodeColorAt(node, frame, pointInFrame(frame, point), pixelsOf);
      if (color === 'miss') return below;
      if (color === 'unknown' || (node.blendMode ?? 'normal') !== 'normal') return null;

      const alpha = color.a * (node.opacity ?? 1);
      return alpha >= 1 ? color : below && blendOver(color, alpha, below);
    }, scene.base),
  );

  return { samples, pendingSources: [...pending], usedVideoStill };
}
