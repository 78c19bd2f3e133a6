/*
 * Works out what can be suggested for adding to a layout. One function warns when the text that a
 * layout requires is not there, one gathers the roles that a new design starts with, and one finds
 * nodes that exist on other layouts only. They share no state: the answers come from the arguments
 * and the layout definitions.
 */
import type { PresetCategory } from '@shared/presets/document';
import { mainLayoutOf } from '@shared/presets/layouts/layoutIds';
import { layoutDefinitionsFor } from '@shared/presets/layouts/layoutSeeds';
import type { PresetNode } from '@shared/presets/node';
import { LAYOUT_REQUIRED_ROLES, layoutHasRequiredRole } from '@shared/presets/roles/roleCompatibility';
import { isSemanticRole, nodeRoleOf, type TextRole } from '@shared/presets/roles/textRole';
import type { PoolNode } from './document/links';
import { nodeContentSignature } from './document/nodeLabels';

const MISSING_CONTENT_HINTS: Record<string, string> = {
  verse: "Verses won't show with this layout. Add a Verse Text box.",
  passage: "The passage text won't show with this layout. Add a Passage Text box.",
  lyrics: "Lyrics won't show with this layout. Add a Song Lyrics box.",
  'song-title': "The song title won't show with this layout. Add a Song Title box.",
  title: "The title won't show with this layout. Add a Slide Title box.",
  body: "The body text won't show with this layout. Add a Body Text box.",
  quote: "The quote won't show with this layout. Add a Quote box.",
};

export function missingContentHint(
  layoutId: string,
  nodes: readonly PresetNode[],
): { role: TextRole; message: string } | undefined {
  // Both tables are read by the main layout, so its variants share one message and one suggested
  // role, the first of those required.
  const message = MISSING_CONTENT_HINTS[mainLayoutOf(layoutId)];
  const role = LAYOUT_REQUIRED_ROLES[mainLayoutOf(layoutId)]?.[0];

  return message && role && !layoutHasRequiredRole(layoutId, nodes) ? { role, message } : undefined;
}

export interface RecommendedRole {
  role: TextRole;
  /** The box that has the role in a new design, and the layout that it lies on. */
  seed: PresetNode;
  layoutLabel: string;
}

/** Each role that a new design of this category starts with. */
export function seededRoles(category: PresetCategory): RecommendedRole[] {
  const entries = layoutDefinitionsFor(category).flatMap(({ label, seedNodes }) =>
    seedNodes().map((seed) => ({ role: nodeRoleOf(seed), seed, layoutLabel: label })),
  );

  // Comparing the entries themselves keeps the first seed of a role, in the order of the layout
  // definitions, and drops later ones.
  return entries.filter(
    (entry) => isSemanticRole(entry.role) && entry === entries.find(({ role }) => role === entry.role),
  );
}

/** What other layouts show and this one does not. Linked copies and look-alikes are offered once. */
export function bringOverCandidates(
  pool: readonly PoolNode[],
  layoutId: string,
): { node: PoolNode; copies: PoolNode[] }[] {
  const isHere = (node: PoolNode) => node.sourceLayout === layoutId;
  const shownHere = new Set(pool.filter(isHere).map(nodeContentSignature));
  // Linked copies belong together even when they look different, so the link goes before the
  // signature.
  const groups = Map.groupBy(pool, (node) =>
    node.linkId ? `link:${node.linkId}` : nodeContentSignature(node),
  );

  return [...groups.values()].flatMap((copies) => {
    const [node] = copies;
    // A group without a copy here can still resemble an unrelated node of this layout, which is
    // why the signature of its first copy is checked too.
    return node && !copies.some(isHere) && !shownHere.has(nodeContentSignature(node)) ? { node, copies } : [];
  });
}
