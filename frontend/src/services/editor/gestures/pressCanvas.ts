import type { PresetNode } from '@shared/presets/node';
import { currentNodes, findNode, selectedNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { expandToGroups } from '@/utils/editor/document/groups';
import { copiesOf } from '@/utils/editor/document/newNodes';
import {
  boxBetween,
  containsPoint,
  fillsCanvas,
  frameOf,
  touchesFrame,
  visualBounds,
} from '@/utils/editor/geometry/frame';
import { linesOf } from '@/utils/editor/geometry/snapping';
import { nodeIdAt } from '@/utils/editor/nodeElements';
import { selectNodes } from '../commands/selectionCommands';
import { canTransform, createSnapping, gestureTargets } from './gestureTargets';
import { canvasPointOf, type Press, trackGesture } from './trackGesture';

function startMove(press: Press, onClick?: () => void): void {
  const { canvas, nodes, frame } = gestureTargets();
  const bounds = visualBounds(frame);
  const snapping = createSnapping();
  const copies = copiesOf(nodes);

  trackGesture(press, {
    onClick,
    preview(drag) {
      const snapped = snapping.movement(drag, linesOf([bounds]));
      const [dx, dy] = [Math.round(snapped.x), Math.round(snapped.y)];

      return {
        pending: new Map(
          nodes.map(({ id, x, y }) => [id, { x: x + dx / canvas.width, y: y + dy / canvas.height }]),
        ),
        ...(drag.keys.altKey && { copies }),
        guides: snapping.guides(drag, { ...bounds, x: bounds.x + dx, y: bounds.y + dy }),
        readout: `X ${Math.round(frame.x + dx)}, Y ${Math.round(frame.y + dy)}`,
      };
    },
  });
}

function startMarquee(press: Press, onClick: () => void): void {
  const { canvasSize, selectedIds } = useEditorStore.getState();
  const nodes = currentNodes();
  const kept = press.shiftKey ? selectedIds : [];

  trackGesture(press, {
    onClick,
    preview({ start, point }) {
      const marquee = boxBetween(start, point);
      const touched = nodes.filter(
        (node) => canTransform(node) && touchesFrame(marquee, frameOf(node, canvasSize)),
      );
      const ids = expandToGroups(nodes, [...kept, ...touched.map((node) => node.id)]);
      const hasChanged = ids.join() !== useEditorStore.getState().selectedIds.join();

      if (touched.length > 0 && hasChanged) selectNodes(ids);
      return { marquee };
    },
  });
}

/** A selected background does not count: what lies over it is meant. */
function isInsideSelection(press: Press): boolean {
  const { canvasSize } = useEditorStore.getState();
  const point = canvasPointOf(press);
  const frames = selectedNodes()
    .filter(canTransform)
    .map((node) => frameOf(node, canvasSize));

  return frames.some((frame) => containsPoint(frame, point) && !fillsCanvas(frame, canvasSize));
}

/** The node's group, which Shift, Ctrl or Cmd adds to the selection or takes away from it. */
function selectionAfterClick(press: Press, node: PresetNode | undefined): readonly string[] {
  if (!node) return [];

  const { selectedIds } = useEditorStore.getState();
  const group = expandToGroups(currentNodes(), [node.id]);
  const isAdding = press.shiftKey || press.ctrlKey || press.metaKey;
  const others = isAdding ? selectedIds.filter((id) => !group.includes(id)) : [];

  return isAdding && selectedIds.includes(node.id) ? others : [...others, ...group];
}

/** For a click on a handle: what it covers can be selected all the same. */
export function clickThrough(press: Press): void {
  const [covered] = document
    .elementsFromPoint(press.clientX, press.clientY)
    .flatMap((element) => findNode(nodeIdAt(element) ?? '') ?? []);
  const isSelected = covered && useEditorStore.getState().selectedIds.includes(covered.id);

  if (covered && !isSelected) selectNodes(selectionAfterClick(press, covered));
}

/**
 * A click selects the node under the pointer. A drag that begins inside the selection moves that, whatever
 * lies over it. Any other moves the node under the pointer, or draws a marquee where there is none or a locked one.
 */
export function pressCanvas(press: Press, nodeId: string | undefined): void {
  if (press.button !== 0) return;

  const node = nodeId === undefined ? undefined : findNode(nodeId);
  const select = () => selectNodes(selectionAfterClick(press, node));
  const isSelected = nodeId !== undefined && useEditorStore.getState().selectedIds.includes(nodeId);

  if (isInsideSelection(press)) {
    startMove(press, select);
  } else if (!node || !canTransform(node)) {
    startMarquee(press, select);
  } else if (isSelected) {
    startMove(press, select);
  } else {
    select();
    startMove(press);
  }
}
