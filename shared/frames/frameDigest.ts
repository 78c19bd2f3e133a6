import { layerEntries } from '../engineFeed/layerEntries';
import type { PresetNode } from '../presets/node';
import type { OutputFrame } from './outputFrame';

/** Two 32-bit multiplicative hashes side by side: a collision would leave the wrong words on screen. */
function hashOf(text: string): string {
  let low = 0x811c9dc5;
  let high = 0x9e3779b9;

  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index);
    low = Math.imul(low ^ code, 0x01000193);
    high = Math.imul(high ^ code, 0x5bd1e995);
    high ^= high >>> 15;
  }
  return [low, high].map((half) => (half >>> 0).toString(36).padStart(7, '0')).join('');
}

type Picture = Pick<OutputFrame, 'output' | 'nodes' | 'canvasBackground' | 'canvasSize'>;

/** Equal pictures get equal ids, and any change to what is drawn gives a new one. */
export function frameIdOf(base: string, { output, nodes, canvasBackground, canvasSize }: Picture): string {
  return `${base}-${output.toLowerCase()}-${hashOf(JSON.stringify([nodes, canvasBackground, canvasSize]))}`;
}

function nodeEntries(node: PresetNode): unknown[][] {
  const box = [node.x, node.y, node.width, node.height];
  const crop = node.crop && [node.crop.x, node.crop.y, node.crop.width, node.crop.height];

  if (node.visible === false) return [];
  if (node.type === 'video') return [['V', node.videoSrc, node.fit, crop]];
  if (node.type === 'image') return [['I', node.src, ...box, node.fit, crop]];
  if (node.type === 'shape') return [['S', ...box, node.fill, node.cornerRadius]];
  return [];
}

/** Stands for everything in the picture but its text; null when there is nothing else. */
export function frameLayerDigest({ nodes, layers, canvasBackground }: OutputFrame): string | null {
  const entries = nodes?.length
    ? [...(canvasBackground ? [['BG', canvasBackground]] : []), ...nodes.flatMap(nodeEntries)]
    : layers.flatMap(layerEntries);

  return entries.length > 0 ? JSON.stringify(entries) : null;
}
