import type { PresetNode } from '@shared/presets/node';
import { isThemeNode } from './themeNodes';

/** The ids, followed by every other member of the groups they touch. */
export function expandToGroups(nodes: readonly PresetNode[], ids: readonly string[]): string[] {
  const groupIds = new Set(nodes.flatMap((node) => (ids.includes(node.id) && node.groupId) || []));
  const members = nodes.filter((node) => node.groupId && groupIds.has(node.groupId));

  return [...new Set([...ids, ...members.map((node) => node.id)])];
}

function touchedNodes(nodes: readonly PresetNode[], ids: readonly string[]): PresetNode[] {
  const touched = expandToGroups(nodes, ids);
  return nodes.filter((node) => touched.includes(node.id));
}

/** False for a single node, for a selection that is one group already, and for one with a theme's node. */
export function canGroup(nodes: readonly PresetNode[], ids: readonly string[]): boolean {
  const touched = touchedNodes(nodes, ids);
  const pieces = new Set(touched.map((node) => node.groupId ?? node.id));

  return pieces.size > 1 && !touched.some(isThemeNode);
}

export function canUngroup(nodes: readonly PresetNode[], ids: readonly string[]): boolean {
  return nodes.some((node) => node.groupId && ids.includes(node.id));
}
