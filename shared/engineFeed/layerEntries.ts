/*
 * Reduces a layer to rows of a tag and its distinguishing values, in a fixed order.
 */
import type { FrameLayer } from './engineFrame';

/** What tells one layer from another, its text aside. */
export function layerEntries(layer: FrameLayer): unknown[][] {
  // No row at all, so a change of text goes unnoticed here.
  if (layer.type === 'TEXT') return [];
  if (layer.type === 'BACKGROUND') return [['BG', layer.color]];

  const box = [layer.x, layer.y, layer.width, layer.height];
  switch (layer.type) {
    case 'VIDEO':
      // The box is left out: moving a video leaves its row the same.
      return [['V', layer.relPath, layer.fit]];
    case 'IMAGE':
      return [['I', layer.src, ...box, layer.fit]];
    case 'MEDIA':
      return [['M', layer.src, layer.relPath, ...box, layer.fit]];
    case 'SHAPE':
      return [['S', ...box, layer.fill, layer.cornerRadius]];
    default:
      return [['UNKNOWN']];
  }
}
