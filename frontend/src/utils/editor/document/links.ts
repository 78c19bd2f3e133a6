import type { PresetCategory, PresetLayoutSet } from '@shared/presets/document';
import { isLivestreamLayout } from '@shared/presets/layouts/layoutIds';
import { listLayoutPages, mapLayoutPages, type PageReference } from '@shared/presets/layouts/layoutPages';
import { layoutDefinitionsFor } from '@shared/presets/layouts/layoutSeeds';
import type { PresetNode } from '@shared/presets/node';
import { nodeRoleOf } from '@shared/presets/roles/textRole';
import { isThemeNode } from './themeNodes';

/** A node together with the page that it lies on. */
export interface PoolNode extends PresetNode {
  sourceLayout: string;
  sourceCanvas: 'screen' | 'online';
  sourcePage: number;
}

export type NodeChanges = Partial<PresetNode>;

/** Each linked copy keeps its own place. Its size is shared, because a crop and a font size depend on it. */
function sharedChanges({ id, linkId, groupId, zIndex, x, y, locked, visible, ...shared }: NodeChanges) {
  return shared;
}

/** A stream background is rebuilt from its settings, so a link to it would not last; a theme's node may not change. */
const canLink = (node: PresetNode): boolean => node.streamBackgroundKind === undefined && !isThemeNode(node);

export function layoutNodePool(layouts: PresetLayoutSet): PoolNode[] {
  return listLayoutPages(layouts).flatMap(({ at, nodes }) =>
    nodes.filter(canLink).map((node) => ({
      ...node,
      sourceLayout: at.layout,
      sourceCanvas: isLivestreamLayout(at.layout) ? 'online' : 'screen',
      sourcePage: at.page,
    })),
  );
}

/** For each linked node of a page, its copies on other pages. */
export function findLinkedPartners(pool: readonly PoolNode[], at: PageReference): Map<string, PoolNode[]> {
  const isHere = (node: PoolNode) => node.sourceLayout === at.layout && node.sourcePage === at.page;
  const partners = new Map<string, PoolNode[]>();

  for (const node of pool.filter((candidate) => candidate.linkId && isHere(candidate))) {
    const others = pool.filter((other) => other.linkId === node.linkId && !isHere(other));
    if (others.length > 0) partners.set(node.id, others);
  }
  return partners;
}

/** The layouts that hold these nodes, as in "Title and Body (Online)". */
export function layoutNamesOf(nodes: readonly PoolNode[], category: PresetCategory): string {
  const definitions = layoutDefinitionsFor(category);
  const names = nodes.map(
    ({ sourceLayout }) => definitions.find(({ id }) => id === sourceLayout)?.label ?? sourceLayout,
  );

  return new Intl.ListFormat('en').format(new Set(names));
}

/** Dissolves every link that has one member left. */
export function tidyLinks(layouts: PresetLayoutSet): PresetLayoutSet {
  const linkIds = listLayoutPages(layouts).flatMap(({ nodes }) => nodes.flatMap((node) => node.linkId ?? []));
  const isAlone = ({ linkId }: PresetNode) =>
    linkId !== undefined && linkIds.indexOf(linkId) === linkIds.lastIndexOf(linkId);

  return mapLayoutPages(layouts, (nodes) =>
    nodes.some(isAlone)
      ? nodes.map((node) => (isAlone(node) ? { ...node, linkId: undefined } : node))
      : nodes,
  );
}

/** Changes nodes of a layout's main page, and their linked copies with them. A new role cuts the link. */
export function changeLinkedNodes(
  layouts: PresetLayoutSet,
  layoutId: string,
  changesById: ReadonlyMap<string, NodeChanges>,
): PresetLayoutSet {
  const changesByLink = new Map<string | undefined, NodeChanges>();

  const mainNodes = (layouts[layoutId]?.mainNodes ?? []).map((node) => {
    const changes = changesById.get(node.id);
    if (!changes) return node;

    const changed = { ...node, ...changes };
    if (nodeRoleOf(changed) !== nodeRoleOf(node)) return { ...changed, linkId: undefined };

    if (changed.linkId) changesByLink.set(changed.linkId, sharedChanges(changes));
    return changed;
  });

  const followed = mapLayoutPages(layouts, (nodes, at) => {
    if (at.layout === layoutId && at.page === 0) return mainNodes;

    return nodes.map((node) => {
      const changes = changesByLink.get(node.linkId);
      return changes ? { ...node, ...changes } : node;
    });
  });
  return tidyLinks(followed);
}
