/*
 * Puts nodes in drawing order and fills in missing `zIndex` values. A node type maps to a layer
 * with its own base value, while a separate ranking by type decides the order when a list is
 * renumbered. `ensureLayoutZOrder` hands that renumbering to `mapLayoutPages` for a set of
 * layouts.
 */
import type { PresetLayoutSet } from './document';
import { mapLayoutPages } from './layouts/layoutPages';
import type { PresetNode } from './node';

const LAYER_Z_BASE = { background: 0, shapes: 100, foreground: 200 } as const;
export type NodeLayer = keyof typeof LAYER_Z_BASE;

export function layerOfNodeType(type: string): NodeLayer {
  if (type === 'image' || type === 'video') return 'background';
  return type === 'shape' ? 'shapes' : 'foreground';
}

export function layerBaseZIndex(layer: NodeLayer): number {
  return LAYER_Z_BASE[layer];
}

const STACK_RANKS: Record<string, number> = { video: 0, image: 50, text: 200 };

function nodeTypeStackRank(type: string): number {
  return STACK_RANKS[type] ?? 100;
}

/** Drawing order, bottom first. Equal values keep their list order. */
export function sortNodesByZIndex<Node extends { zIndex?: number }>(nodes: readonly Node[]): Node[] {
  return nodes.toSorted((a, b) => (a.zIndex ?? 0) - (b.zIndex ?? 0));
}

/** One node without a `zIndex` renumbers the whole list, so that text ends above every picture. */
export function ensureNodeZOrder(nodes: PresetNode[]): PresetNode[] {
  if (nodes.every((node) => typeof node.zIndex === 'number')) return nodes;

  // Sorting is stable, so nodes of one rank keep their earlier `zIndex` order. A text at 0, a
  // shape at 1 and a video without a value come out as video 0, shape 1, text 2.
  return sortNodesByZIndex(nodes)
    .sort((a, b) => nodeTypeStackRank(a.type) - nodeTypeStackRank(b.type))
    .map((node, zIndex) => ({ ...node, zIndex }));
}

export function ensureLayoutZOrder(layouts: PresetLayoutSet): PresetLayoutSet {
  return mapLayoutPages(layouts, ensureNodeZOrder);
}
