/*
 * Builds the right-click menu of the canvas in two steps. prepareCanvasMenu runs on the event,
 * settles the selection and returns a request; CanvasContextMenu then turns that request into
 * entries. The order matters, because the group and layer order commands are given no node id and
 * depend on the selection made in the first step. Cut, copy, duplicate and delete are given the id
 * of the pressed node.
 */
import type { Point, PresetNode } from '@shared/presets/node';
import {
  ClipboardPaste,
  Copy,
  CopyPlus,
  Group,
  ImageUp,
  LockOpen,
  Scissors,
  Trash2,
  Ungroup,
  Unlink,
} from 'lucide-react';
import type { MouseEvent } from 'react';
import { ContextMenu, type IconSource, type MenuEntry } from '@/components/ui';
import {
  groupSelection,
  layerOrderActions,
  ungroupSelection,
} from '@/services/editor/commands/arrangeCommands';
import {
  copyNodes,
  cutNodes,
  hasClipboard,
  paste,
  readSystemClipboard,
} from '@/services/editor/commands/clipboardCommands';
import { makeSeparate } from '@/services/editor/commands/linkCommands';
import { deleteNodes, duplicateNodes, updateNode } from '@/services/editor/commands/nodeCommands';
import { clearSelection, selectNodes } from '@/services/editor/commands/selectionCommands';
import { canvasPointOf } from '@/services/editor/gestures/trackGesture';
import { currentNodes, findNode, selectCanGroup, selectCanUngroup } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { expandToGroups } from '@/utils/editor/document/groups';
import { isThemeNode } from '@/utils/editor/document/themeNodes';
import { nodeIdAt } from '@/utils/editor/nodeElements';
import { shortcutKeysFor } from '@/utils/editor/shortcuts';
import { ORDER_ICONS } from '../controls/orderIcons';

export interface CanvasMenuRequest {
  /** In window pixels. */
  position: Point;
  /**
   * Where a paste from the empty canvas is placed. The menu of a node pastes without a point.
   */
  canvasPoint: Point;
  /** None on the empty canvas. */
  node?: PresetNode;
}

const SEPARATOR = { type: 'separator' } as const;

/** Selects what the menu is about. Null where it has nothing to offer. */
export function prepareCanvasMenu(event: MouseEvent): CanvasMenuRequest | null {
  const node = findNode(nodeIdAt(event.target) ?? '');
  // Theme nodes get no menu, and the empty canvas gets one only when there is something to paste.
  if (node ? isThemeNode(node) : !hasClipboard()) return null;

  // A node that is already selected leaves the selection as it is, so a menu opened on one of
  // several nodes can still group them all. Any other node replaces the selection, together with
  // the members of its groups.
  if (!node) clearSelection();
  else if (!useEditorStore.getState().selectedIds.includes(node.id))
    selectNodes(expandToGroups(currentNodes(), [node.id]));

  return { node, position: { x: event.clientX, y: event.clientY }, canvasPoint: canvasPointOf(event) };
}

/**
 * The key hint is looked up by the shortcut's id, so the menu does not keep key names of its own.
 */
function entry(label: string, icon: IconSource, shortcutId: string, onSelect: () => void, disabled = false) {
  return { label, icon, trailing: shortcutKeysFor(shortcutId), onSelect, disabled };
}

function pasteEntry(at?: Point) {
  // The system clipboard is read only when the entry is chosen. Whether the entry is enabled was
  // settled earlier, by hasClipboard as the menu was drawn.
  const run = async () => paste(await readSystemClipboard(), at);
  return entry('Paste', ClipboardPaste, 'paste', run, !hasClipboard());
}

/**
 * Entries that do not apply to the node stand in the list as false, which MenuEntry admits. A
 * locked node can still be copied, but cutting, duplicating, replacing its media and deleting are
 * disabled until it is unlocked.
 */
function nodeEntries({ id, type, locked, linkId }: PresetNode): MenuEntry[] {
  // A reading of the moment, not a subscription: a later change in the store does not by itself
  // update which entries are disabled.
  const state = useEditorStore.getState();
  // The order of layerOrderActions matters, as the first two entries are split from the rest by a
  // separator below.
  const orderEntries = layerOrderActions.map(({ id: action, label, run }) =>
    entry(label, ORDER_ICONS[action], action, run, !run.hasEffect()),
  );

  return [
    entry('Cut', Scissors, 'cut', () => cutNodes([id]), locked),
    entry('Copy', Copy, 'copy', () => copyNodes([id])),
    pasteEntry(),
    entry('Duplicate', CopyPlus, 'duplicate', () => duplicateNodes([id]), locked),
    SEPARATOR,
    locked && {
      label: 'Unlock',
      icon: LockOpen,
      dataTour: 'preseteditor.menu-unlock',
      onSelect: () => updateNode(id, { locked: false }, 'own'),
    },
    linkId !== undefined && {
      label: 'Make separate',
      icon: Unlink,
      dataTour: 'preseteditor.menu-make-separate',
      onSelect: () => makeSeparate(id),
    },
    (type === 'image' || type === 'video') && {
      label: 'Replace media…',
      icon: ImageUp,
      disabled: locked || state.selectedIds.length > 1,
      // The request names a single target node, which is why the entry is disabled while several
      // are selected. The node's type goes along with it.
      onSelect: () => useEditorStore.setState({ mediaPicker: { type, targetNodeId: id } }),
    },
    SEPARATOR,
    {
      ...entry('Group', Group, 'group', groupSelection, !selectCanGroup(state)),
      dataTour: 'preseteditor.menu-group',
    },
    {
      ...entry('Ungroup', Ungroup, 'ungroup', ungroupSelection, !selectCanUngroup(state)),
      dataTour: 'preseteditor.menu-ungroup',
    },
    SEPARATOR,
    ...orderEntries.slice(0, 2),
    SEPARATOR,
    ...orderEntries.slice(2),
    SEPARATOR,
    { ...entry('Delete', Trash2, 'delete', () => deleteNodes([id]), locked), danger: true },
  ];
}

export function CanvasContextMenu({ request, onClose }: { request: CanvasMenuRequest; onClose(): void }) {
  const { node, position, canvasPoint } = request;

  return (
    <ContextMenu
      position={position}
      ariaLabel={node ? 'Node context menu' : 'Canvas context menu'}
      items={node ? nodeEntries(node) : [pasteEntry(canvasPoint)]}
      onClose={onClose}
    />
  );
}
