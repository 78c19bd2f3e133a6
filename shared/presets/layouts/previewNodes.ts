import type { PresetDocument } from '../document';
import type { PresetNode } from '../node';
import { equivalentRoles, LAYOUT_REQUIRED_ROLES } from '../roles/roleCompatibility';
import { INDEXED_LYRIC_ROLES, isSemanticRole, nodeRoleOf } from '../roles/textRole';
import { LAYOUTS_BY_CATEGORY, mainLayoutOf } from './layoutIds';
import { seedLayoutNodes } from './layoutSeeds';
import { PresetLayouts } from './presetLayouts';

const LINE_ROLES: readonly string[] = INDEXED_LYRIC_ROLES;

const rolesByLayout = new Map<string, ReadonlySet<string>>();

const isText = (node: PresetNode) => node.type === 'text';

/** The layout that stands for a type of preset, or for a kind of content. */
export function layoutHintForKind(kind: string | undefined): string {
  if (kind === 'verse' || kind === 'scripture') return 'verse';
  return kind === 'song' ? 'lyrics' : 'body';
}

function rolesOfLayout(layoutId: string): ReadonlySet<string> {
  const known = rolesByLayout.get(layoutId);
  if (known) return known;

  const layout = Object.values(LAYOUTS_BY_CATEGORY)
    .flat()
    .find((id) => id === layoutId);
  const seeded = (layout ? seedLayoutNodes(layout) : []).filter(isText).map(nodeRoleOf);
  const roles = new Set([...seeded, ...seeded.flatMap(equivalentRoles)]);

  rolesByLayout.set(layoutId, roles);
  return roles;
}

/** Drops the text boxes that belong to other layouts. A design that follows none of its roles stays whole. */
function filterNodesToLayoutRoles(nodes: PresetNode[], layoutId?: string): PresetNode[] {
  if (!layoutId) return nodes;

  const roles = rolesOfLayout(layoutId);
  if (!nodes.some((node) => isText(node) && roles.has(nodeRoleOf(node)))) return nodes;

  const kept = nodes.filter(
    (node) => !isText(node) || nodeRoleOf(node) === 'plain-text' || roles.has(nodeRoleOf(node)),
  );
  return kept.length === nodes.length ? nodes : kept;
}

/** What a picture of the design draws for a layout. A design without that layout shows its first one. */
export function previewNodesOf(document: PresetDocument, layoutId: string): PresetNode[] {
  const shown = PresetLayouts.hasLayout(document, layoutId) ? layoutId : undefined;
  const nodes = PresetLayouts.getThumbnailNodes(document, shown);

  return filterNodesToLayoutRoles(nodes.length > 0 ? nodes : document.nodes, layoutId);
}

/** Puts the operator's words in the layout's main box and empties the other boxes that content fills. */
export function withOwnText(node: PresetNode, layoutId: string, text: string, address = ''): PresetNode {
  const role = nodeRoleOf(node);
  if (!isText(node) || !isSemanticRole(role)) return node;
  if (role === 'verse-address' || role === 'passage-address') return { ...node, text: address };

  const line = LINE_ROLES.indexOf(role);
  if (line >= 0) return { ...node, text: text.split('\n')[line] ?? '' };

  return { ...node, text: LAYOUT_REQUIRED_ROLES[mainLayoutOf(layoutId)]?.includes(role) ? text : '' };
}
