/*
 * Turns the editor's selection into node changes for stacking, aligning, distributing, nudging and
 * grouping. State is read from the store at each call, a helper works out the changes, and
 * `updateNodes` writes them, making no undo step when nothing differs. Moving and restacking the
 * selection leave locked nodes out, whereas grouping starts from the whole selection.
 */
import type { Point, PresetNode } from '@shared/presets/node';
import { currentNodes, selectedNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { notifyWarning } from '@/stores/notifications/notify';
import { canGroup, expandToGroups } from '@/utils/editor/document/groups';
import {
  changesDrawingOrder,
  restack,
  stepLayerOrder,
  toBack,
  toFront,
  type ZIndexChange,
} from '@/utils/editor/document/layerOrder';
import { mintSharedId } from '@/utils/editor/document/newNodes';
import { isThemeNode } from '@/utils/editor/document/themeNodes';
import { type Alignment, alignNodes, distributeNodes } from '@/utils/editor/geometry/alignment';
import { updateNodes } from './nodeCommands';
import { selectNodes } from './selectionCommands';

const selection = () => useEditorStore.getState().selectedIds;
const canvas = () => useEditorStore.getState().canvasSize;
const unlockedSelection = () => selectedNodes().filter((node) => !node.locked);

function applyZIndexes(changes: readonly ZIndexChange[]): void {
  updateNodes(changes.map(({ id, zIndex }) => ({ id, changes: { zIndex } })));
}

type Reorder = (nodes: readonly PresetNode[], movedIds: readonly string[]) => ZIndexChange[];

/** Nothing when the design would be drawn in the same order, as when a picture is brought in front of the words. */
function reorderingBy(reorder: Reorder): ZIndexChange[] {
  const nodes = currentNodes();
  const movable = unlockedSelection().map((node) => node.id);
  // The ids are filtered from the selection itself, which keeps the order in which they were
  // selected: with b chosen before a, bringing to front ends in b, a.
  const changes = reorder(
    nodes,
    selection().filter((id) => movable.includes(id)),
  );

  return changesDrawingOrder(nodes, changes) ? changes : [];
}

/**
 * `hasEffect` works the reorder out again without writing it, so a menu can ask at any time and
 * gets the answer for the selection of that moment.
 */
function layerCommand(reorder: Reorder) {
  const run = () => applyZIndexes(reorderingBy(reorder));
  return Object.assign(run, { hasEffect: () => reorderingBy(reorder).length > 0 });
}

export const bringForward = layerCommand((nodes, ids) => stepLayerOrder(nodes, ids, 1));
export const sendBackward = layerCommand((nodes, ids) => stepLayerOrder(nodes, ids, -1));
export const bringToFront = layerCommand(toFront);
export const sendToBack = layerCommand(toBack);

/** Stacks the page's nodes in this order, bottom first. */
export const reorderNodes = (order: readonly PresetNode[]): void => applyZIndexes(restack(order));

/** In menu order. Each id is also the id of its shortcut. */
export const layerOrderActions = [
  { id: 'bringForward', label: 'Bring forward', run: bringForward },
  { id: 'sendBackward', label: 'Send backward', run: sendBackward },
  { id: 'bringToFront', label: 'Bring to front', run: bringToFront },
  { id: 'sendToBack', label: 'Send to back', run: sendToBack },
] as const;

export function alignSelection(alignment: Alignment): void {
  updateNodes(alignNodes(unlockedSelection(), alignment, canvas()));
}

export function distributeSelection(axis: 'x' | 'y'): void {
  updateNodes(distributeNodes(unlockedSelection(), axis, canvas()));
}

/** By canvas pixels. */
export function nudgeSelection(step: Point): void {
  // Positions are fractions of the canvas, so a step of 10 pixels across a canvas 1920 wide adds
  // 10 / 1920, about 0.0052, to x.
  const { width, height } = canvas();

  updateNodes(
    unlockedSelection().map(({ id, x, y }) => ({
      id,
      changes: { x: x + step.x / width, y: y + step.y / height },
    })),
  );
}

function setGroupOfSelection(groupId: string | undefined): void {
  const members = expandToGroups(currentNodes(), selection());

  // Grouping is an undo step of its own, so it doesn't merge with a nudge made just before it.
  updateNodes(
    members.map((id) => ({ id, changes: { groupId } })),
    'own',
  );
  selectNodes(members);
}

export function groupSelection(): void {
  if (canGroup(currentNodes(), selection())) {
    setGroupOfSelection(mintSharedId('group'));
  } else if (selection().length > 1 && selectedNodes().some(isThemeNode)) {
    // The warning needs two or more selected nodes with a theme node among them; any other refusal
    // is silent.
    notifyWarning('Theme objects cannot be grouped', {
      description: 'Leave the theme object out of your selection and try again.',
    });
  }
}

/**
 * Nodes without a group make no undo step here: `updateNodes` compares them as JSON, which drops
 * an undefined `groupId`.
 */
export const ungroupSelection = (): void => setGroupOfSelection(undefined);
