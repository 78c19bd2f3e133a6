import { nodeTypeOf, type PresetNode } from '@shared/presets/node';
import { layerBaseZIndex, layerOfNodeType, sortNodesByZIndex } from '@shared/presets/stacking';

export interface ZIndexChange {
  id: string;
  zIndex: number;
}

function isPicture(node: PresetNode): boolean {
  return (
    node.streamBackgroundKind !== undefined ||
    (!node.isSvg && layerOfNodeType(nodeTypeOf(node)) === 'background')
  );
}

function fillsCanvas({ type, x, y, width, height }: PresetNode): boolean {
  return type === 'shape' && x === 0 && y === 0 && width === 1 && height === 1;
}

/** Pictures, videos and whole-canvas fills behind the words. In front of them, a fill is a shape like any other. */
export function backgroundsOf(nodes: readonly PresetNode[]): ReadonlySet<PresetNode> {
  const order = sortNodesByZIndex(nodes);
  const firstText = order.findIndex(({ type }) => type === 'text');
  const isBehindWords = (place: number) => firstText < 0 || place < firstText;

  return new Set(
    order.filter((node, place) => isPicture(node) || (fillsCanvas(node) && isBehindWords(place))),
  );
}

const zOf = (node: PresetNode) => node.zIndex ?? 0;

/** Gives the nodes, bottom first, the z-indexes that were in use, made strictly rising. */
export function restack(order: readonly PresetNode[]): ZIndexChange[] {
  let slot = Number.NEGATIVE_INFINITY;
  const slots = sortNodesByZIndex(order).map((node) => {
    slot = Math.max(zOf(node), slot + 1);
    return slot;
  });

  return order.flatMap((node, index) => {
    const zIndex = slots[index] ?? 0;
    return zIndex === node.zIndex ? [] : [{ id: node.id, zIndex }];
  });
}

/** Whether the nodes would then be drawn in another order. */
export function changesDrawingOrder(nodes: readonly PresetNode[], changes: readonly ZIndexChange[]): boolean {
  const zIndexes = new Map(changes.map(({ id, zIndex }) => [id, zIndex]));
  const after = sortNodesByZIndex(
    nodes.map(({ id, zIndex }) => ({ id, zIndex: zIndexes.get(id) ?? zIndex })),
  );

  return sortNodesByZIndex(nodes).some(({ id }, place) => id !== after[place]?.id);
}

/** Moves the selection one place. Nothing passes from behind the design to the front of it, or back. */
export function stepLayerOrder(
  nodes: readonly PresetNode[],
  selectedIds: readonly string[],
  direction: 1 | -1,
): ZIndexChange[] {
  const order = sortNodesByZIndex(nodes);
  const backgrounds = backgroundsOf(nodes);
  const lowerPlaces = order.slice(1).map((_, index) => index);
  let hasMoved = false;

  // Walking against the movement takes a run of selected nodes past its neighbour as one block.
  for (const place of direction === 1 ? lowerPlaces.toReversed() : lowerPlaces) {
    const [lower, upper] = order.slice(place, place + 2);
    if (!lower || !upper || (backgrounds.has(lower) && !backgrounds.has(upper))) continue;

    const [mover, passed] = direction === 1 ? [lower, upper] : [upper, lower];
    if (!selectedIds.includes(mover.id) || selectedIds.includes(passed.id)) continue;

    order.splice(place, 2, upper, lower);
    hasMoved = true;
  }
  return hasMoved ? restack(order) : [];
}

function moversOf(nodes: readonly PresetNode[], selectedIds: readonly string[]): PresetNode[] {
  const backgrounds = backgroundsOf(nodes);
  return selectedIds.flatMap((id) => nodes.filter((node) => node.id === id && !backgrounds.has(node)));
}

export function toFront(nodes: readonly PresetNode[], selectedIds: readonly string[]): ZIndexChange[] {
  const top = Math.max(...nodes.map(zOf));
  return moversOf(nodes, selectedIds).map(({ id }, index) => ({ id, zIndex: top + 1 + index }));
}

/** The back is just above the pictures and videos. */
export function toBack(nodes: readonly PresetNode[], selectedIds: readonly string[]): ZIndexChange[] {
  const movers = moversOf(nodes, selectedIds);
  if (movers.length === 0) return [];

  const backgrounds = backgroundsOf(nodes);
  const others = sortNodesByZIndex(nodes).filter((node) => !selectedIds.includes(node.id));
  let zIndex = others.findLast((node) => backgrounds.has(node))?.zIndex ?? -1;
  const moved = movers.map(({ id }) => ({ id, zIndex: ++zIndex }));

  const pushedUp = others
    .filter((node) => !backgrounds.has(node))
    .flatMap((node) => {
      zIndex = Math.max(zOf(node), zIndex + 1);
      return zIndex === node.zIndex ? [] : [{ id: node.id, zIndex }];
    });
  return [...moved, ...pushedUp];
}

/**
 * The page with the added nodes stacked into it: pictures and videos above the others of their kind and
 * behind the rest, anything else on top.
 */
export function withNodesStacked(nodes: readonly PresetNode[], added: readonly PresetNode[]): PresetNode[] {
  // Of equal z-indexes the added one counts as the lower: a new fill never lands in front of the words.
  const backgrounds = backgroundsOf([...added, ...nodes]);
  const isBackground = (node: PresetNode) => backgrounds.has(node);
  const existing = sortNodesByZIndex(nodes);
  const incoming = sortNodesByZIndex(added);

  // A stored design may have a logo in front of its words, and a new background must not follow it there.
  const firstText = existing.findIndex((node) => node.type === 'text');
  const backgroundEnd =
    existing.slice(0, firstText < 0 ? undefined : firstText).findLastIndex(isBackground) + 1;
  const order = [
    ...existing.slice(0, backgroundEnd),
    ...incoming.filter(isBackground),
    ...existing.slice(backgroundEnd),
    ...incoming.filter((node) => !isBackground(node)),
  ];

  let zIndex = Number.NEGATIVE_INFINITY;
  const zIndexes = new Map(
    order.map((node) => {
      const addedBase = isBackground(node) ? layerBaseZIndex('background') : layerBaseZIndex('shapes');
      zIndex = Math.max(added.includes(node) ? addedBase : zOf(node), zIndex + 1);
      return [node, zIndex];
    }),
  );

  return [...nodes, ...added].map((node) =>
    zIndexes.get(node) === node.zIndex ? node : { ...node, zIndex: zIndexes.get(node) },
  );
}
