/** The kinds of content that the operator can clear from a screen, in menu order. */
export const LAYER_TYPES = ['text', 'media', 'graphics'] as const;

export type LayerType = (typeof LAYER_TYPES)[number];

const TYPE_BY_NAME = new Map<string, LayerType>([
  ['text', 'text'],
  ['image', 'media'],
  ['video', 'media'],
  ['media', 'media'],
  ['shape', 'graphics'],
]);

/** Whatever has no layer type, such as a background colour, is never hidden. */
export function isHidden({ type }: { type: string }, hiddenTypes: ReadonlySet<LayerType>): boolean {
  const layerType = TYPE_BY_NAME.get(type.toLowerCase());
  return layerType !== undefined && hiddenTypes.has(layerType);
}
