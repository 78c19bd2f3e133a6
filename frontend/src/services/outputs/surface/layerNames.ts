/**
 * Names the two layers of a gate and swaps between them.
 */
export const LAYER_NAMES = ['A', 'B'] as const;

export type LayerName = (typeof LAYER_NAMES)[number];

export function otherLayer(name: LayerName): LayerName {
  return name === 'A' ? 'B' : 'A';
}
