/*
 * Gathers what a gesture works with when it begins: the nodes it may change, the frame around
 * them, and the lines they can snap to. The stores are read once, so later moves are measured
 * against a fixed starting point. The snapping object then answers two questions for each drag:
 * how far to move, and which guides to show.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import { type Box, isNodeVisible, type Point, type PresetNode } from '@shared/presets/node';
import { currentNodes, selectedNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { type Frame, frameOf, unionOf, uprightFrame, visualBounds } from '@/utils/editor/geometry/frame';
import {
  type Lines,
  linesOf,
  NO_LINES,
  SNAP_THRESHOLD_PX,
  safeZoneRect,
  snapMovement,
  touchedLines,
} from '@/utils/editor/geometry/snapping';
import { editorPreferences } from '../editorPreferences';
import type { Drag } from './trackGesture';

export const canTransform = (node: PresetNode): boolean => !node.locked && isNodeVisible(node);

/** One node's own frame, or the upright one around several. */
export function selectionFrameOf(nodes: readonly PresetNode[], canvas: CanvasSize): Frame {
  const frames = nodes.map((node) => frameOf(node, canvas));
  // A lone node keeps its own rotation. Several share a frame without one, built from their visual
  // bounds.
  const [first, second] = frames;

  return first && !second ? first : uprightFrame(unionOf(frames.map(visualBounds)));
}

/** The selection as it is when a gesture begins. */
export function gestureTargets() {
  const { canvasSize: canvas } = useEditorStore.getState();
  const nodes = selectedNodes().filter(canTransform);

  return { canvas, nodes, frame: selectionFrameOf(nodes, canvas) };
}

/** Snaps to the canvas, to the safe zone while it shows, and to the other nodes. Ctrl or Cmd suspends it. */
export function createSnapping() {
  const { canvasSize: canvas, selectedIds, scale } = useEditorStore.getState();
  const { snapToGrid, showSafeArea } = editorPreferences();
  // Selected nodes are left out, since the lines of their old places would hold the drag where it
  // began.
  const others = currentNodes().filter((node) => isNodeVisible(node) && !selectedIds.includes(node.id));
  const fixed = linesOf([
    { x: 0, y: 0, ...canvas },
    ...(showSafeArea ? [safeZoneRect(canvas)] : []),
    ...others.map((node) => visualBounds(frameOf(node, canvas))),
  ]);
  // The keys are looked at on each call, so Ctrl or Cmd can suspend snapping in the middle of a
  // drag.
  const linesFor = ({ keys }: Drag) => (snapToGrid && !keys.ctrlKey && !keys.metaKey ? fixed : NO_LINES);

  return {
    // The threshold is in screen pixels and the movement in canvas pixels. At a scale of 0.5 the
    // reach doubles in canvas pixels and so stays the same on screen.
    movement: (drag: Drag, moving: Lines): Point =>
      snapMovement(drag.movement, moving, linesFor(drag), SNAP_THRESHOLD_PX / scale),
    guides: (drag: Drag, box: Box): Lines => touchedLines(box, linesFor(drag)),
  };
}
