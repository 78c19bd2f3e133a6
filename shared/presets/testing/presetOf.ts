/*
 * Builds small text nodes and preset documents from fixed defaults, and reads the visible texts
 * back by role.
 */
import type { PresetDocument } from '../document';
import type { PresetNode } from '../node';
import type { TextRole } from '../roles/textRole';

/**
 * The role doubles as the id, so two nodes of one role need their own `id` in `fields`, which is
 * spread last and wins.
 */
export function textNode(role: TextRole, fields?: Partial<PresetNode>): PresetNode {
  return {
    id: role,
    type: 'text',
    role,
    text: 'authored',
    x: 0.1,
    y: 0.1,
    width: 0.8,
    height: 0.8,
    ...fields,
  };
}

export function presetOf(nodes: PresetNode[], fields?: Partial<PresetDocument>): PresetDocument {
  return { id: 'preset', name: 'Preset', nodes, ...fields };
}

/** What the visible text boxes say, by role. */
export function shownTexts(nodes: readonly PresetNode[] = []): Record<string, string | undefined> {
  // When two visible nodes share a role, the later text replaces the earlier.
  const shown = nodes.filter((node) => node.type === 'text' && node.visible !== false);
  return Object.fromEntries(shown.map((node) => [node.role, node.text]));
}
