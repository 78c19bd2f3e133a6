import type { PresetNode } from '@shared/presets/node';

const THEME_NODE_PREFIX = 'theme-';

/** A node that the design's theme owns. Its id says so, and a copy of it is therefore the operator's own. */
export const isThemeNode = ({ id }: Pick<PresetNode, 'id'>): boolean => id.startsWith(THEME_NODE_PREFIX);

/** A theme's node is locked for good, whatever its file says. */
export function withThemeLock(node: PresetNode): PresetNode {
  return isThemeNode(node) && !node.locked ? { ...node, locked: true } : node;
}
