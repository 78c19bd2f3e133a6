import type { PresetCategory, PresetLayoutSet } from '@shared/presets/document';
import { mainLayoutOf } from '@shared/presets/layouts/layoutIds';
import { layoutDefinitionsFor } from '@shared/presets/layouts/layoutSeeds';
import type { PresetNode } from '@shared/presets/node';
import { LAYOUT_REQUIRED_ROLES, roleFitsLayout } from '@shared/presets/roles/roleCompatibility';
import { COPYRIGHT_ROLES, nodeRoleOf, type TextRole } from '@shared/presets/roles/textRole';
import { currentNodes, findNode, nodesOf, selectedNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { notifyInfo, notifyWarning } from '@/stores/notifications/notify';
import type { StepKind } from '@/utils/editor/document/history';
import { withNodesStacked } from '@/utils/editor/document/layerOrder';
import {
  changeLinkedNodes,
  findLinkedPartners,
  layoutNamesOf,
  layoutNodePool,
  type NodeChanges,
  tidyLinks,
} from '@/utils/editor/document/links';
import { copiesOf, copyShiftOn, makeRoleTextNode, makeSquare } from '@/utils/editor/document/newNodes';
import { isThemeNode } from '@/utils/editor/document/themeNodes';
import { withAutoHeight } from '../autoHeight';
import { commitLayouts } from './historyCommands';

export interface NodeUpdate {
  id: string;
  changes: NodeChanges;
}

const MAIN_TEXT_ROLES: Record<PresetCategory, TextRole> = {
  song: 'song-lyrics',
  scripture: 'verse',
  slide: 'slide-body',
  confidence: 'plain-text',
};

const selection = () => useEditorStore.getState().selectedIds;

/** The layouts with other nodes on one of them, by default the one being edited. */
export function withNodes(
  mainNodes: PresetNode[],
  layout = useEditorStore.getState().activeLayout,
): PresetLayoutSet {
  const { layouts } = useEditorStore.getState();
  return { ...layouts, [layout]: { ...layouts[layout], mainNodes } };
}

/** Changes that leave every node as it was make no undo step. Answers whether anything changed. */
export function updateNodes(
  updates: readonly NodeUpdate[],
  step?: StepKind,
  layout = useEditorStore.getState().activeLayout,
): boolean {
  const { layouts, canvasSize } = useEditorStore.getState();
  const changesById = new Map<string, NodeChanges>();

  for (const { id, changes } of updates) {
    const node = findNode(id, layout);
    if (!node || (changes.locked === false && isThemeNode(node))) continue;

    if (JSON.stringify({ ...node, ...changes }) !== JSON.stringify(node)) {
      changesById.set(id, withAutoHeight(node, changes, canvasSize));
    }
  }
  if (changesById.size === 0) return false;

  commitLayouts(changeLinkedNodes(layouts, layout, changesById), { layout, step });
  return true;
}

export function updateNode(id: string, changes: NodeChanges, step?: StepKind, layout?: string): boolean {
  return updateNodes([{ id, changes }], step, layout);
}

export function updateSelectedNodes(changesOf: (node: PresetNode) => NodeChanges): void {
  updateNodes(selectedNodes().map((node) => ({ id: node.id, changes: changesOf(node) })));
}

/** Stacks the nodes into a layout. On the one being edited they are then selected, unless a text is being typed. */
export function addNodes(
  nodes: readonly PresetNode[],
  step: StepKind = 'own',
  layout = useEditorStore.getState().activeLayout,
): void {
  if (nodes.length === 0) return;

  const isTyping = useEditorStore.getState().editingNodeId !== null;
  commitLayouts(withNodes(withNodesStacked(nodesOf(layout), nodes), layout), {
    layout,
    step,
    select: isTyping ? undefined : nodes.map((node) => node.id),
  });
}

/** The design's main text where the layout carries it and has no box for it yet, else free text. */
function defaultTextRole(): TextRole {
  const { category, activeLayout } = useEditorStore.getState();
  const role = MAIN_TEXT_ROLES[category];
  const carried = LAYOUT_REQUIRED_ROLES[mainLayoutOf(activeLayout)] ?? [];
  const isTaken = currentNodes().some((node) => carried.includes(nodeRoleOf(node)));

  return carried.includes(role) && !isTaken ? role : 'plain-text';
}

/** As the layout starts with it, so that the words of a slide have room. A second one doesn't lie over the first. */
function newTextOf(role: TextRole): PresetNode {
  const { category, activeLayout, canvasSize } = useEditorStore.getState();
  const layout = layoutDefinitionsFor(category).find(({ id }) => id === activeLayout);
  const seed = layout?.seedNodes().find((node) => node.role === role);
  const isTaken = currentNodes().some((node) => nodeRoleOf(node) === role);

  return seed && !isTaken ? { ...seed, text: '' } : makeRoleTextNode(role, canvasSize);
}

export function addText(role = defaultTextRole()): void {
  addNodes([newTextOf(role)]);
}

export function addShape(): void {
  addNodes([makeSquare(useEditorStore.getState().canvasSize)]);
}

export function duplicateNodes(ids = selection()): void {
  const originals = currentNodes().filter((node) => ids.includes(node.id));
  addNodes(copiesOf(originals, copyShiftOn(useEditorStore.getState().canvasSize)));
}

/**
 * Locked nodes stay. So does the last copyright line of a page that shows it, with a warning; a spare one may go,
 * or the design could never be saved.
 */
function deletableAmong(ids: readonly string[]): PresetNode[] {
  const { activeLayout } = useEditorStore.getState();
  let remaining = currentNodes();

  return remaining.filter((node) => {
    if (!ids.includes(node.id) || node.locked) return false;

    const role = nodeRoleOf(node);
    const others = remaining.filter((other) => other !== node);
    const isCredit = COPYRIGHT_ROLES.has(role) && roleFitsLayout(role, activeLayout);
    if (isCredit && !others.some((other) => nodeRoleOf(other) === role)) {
      notifyWarning('Copyright nodes cannot be deleted', {
        id: 'preset-copyright-guard',
        description: 'Copyright attribution is legally required.',
      });
      return false;
    }

    remaining = others;
    return true;
  });
}

/** Answers the nodes that went. */
export function deleteNodes(ids = selection()): PresetNode[] {
  const deleted = deletableAmong(ids);
  if (deleted.length === 0) return deleted;

  const { layouts, activeLayout, category } = useEditorStore.getState();
  const partners = findLinkedPartners(layoutNodePool(layouts), { layout: activeLayout, page: 0 });
  const survivors = deleted.flatMap(({ id }) => partners.get(id) ?? []);
  const kept = currentNodes().filter((node) => !deleted.includes(node));

  commitLayouts(tidyLinks(withNodes(kept)), { step: 'own', select: [] });
  if (survivors.length > 0)
    notifyInfo(`Removed from this layout. Still on ${layoutNamesOf(survivors, category)}.`);
  return deleted;
}
