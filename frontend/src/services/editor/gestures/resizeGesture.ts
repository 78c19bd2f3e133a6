/*
 * Resizes the selection by a dragged handle, or trims the crop when an edge of a lone photo is
 * pulled. Targets, crop and snap lines are read at the press, and each preview computes the result
 * anew from them. Snapped movement gives a new common frame, which is turned into changes per
 * node, and the frame of the changed nodes then supplies guides and readout. With no commit of its
 * own, the gesture leaves writing to trackGesture.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { type Crop, cropOrDefault, isCroppableNode, normalizedCrop } from '@shared/presets/style/crop';
import { measureTextNodeHeight } from '@/utils/drawing/text/measureText';
import type { NodeChanges } from '@/utils/editor/document/links';
import { dragCropHandle } from '@/utils/editor/geometry/cropDrag';
import { type Frame, frameChanges, frameOf } from '@/utils/editor/geometry/frame';
import { type Handle, isCorner } from '@/utils/editor/geometry/handles';
import {
  carryFrame,
  keepsProportions,
  resizeFrame,
  styleAfterResize,
  withTextHeight,
} from '@/utils/editor/geometry/resize';
import { type Lines, NO_LINES } from '@/utils/editor/geometry/snapping';
import { findNodeMedia, naturalSizeOf } from '@/utils/editor/nodeElements';
import { growsWithText } from '../autoHeight';
import { cropChanges } from '../cropMode';
import { createSnapping, gestureTargets, selectionFrameOf } from './gestureTargets';
import { clickThrough } from './pressCanvas';
import { type Press, trackGesture } from './trackGesture';

function resizeChanges(node: PresetNode, frame: Frame, handle: Handle, canvas: CanvasSize): NodeChanges {
  // The style scales by the ratio of widths: a node pulled from 200 to 300 wide passes 1.5.
  const style = styleAfterResize(node, handle, frame.width / frameOf(node, canvas).width);
  // The text is measured on a node that already has its new style and width, because both decide
  // how its lines break and so how tall it gets.
  const resized = { ...node, ...style, ...frameChanges(node, frame, canvas) };
  const fitted = growsWithText(resized)
    ? withTextHeight(frame, measureTextNodeHeight(resized, canvas), node.verticalAlign)
    : frame;

  return { ...style, ...frameChanges(node, fitted, canvas) };
}

/** The crop that an edge of a lone photo moves; nothing while the photo's size is unknown. */
function cropToTrim(node: PresetNode, frame: Frame, handle: Handle): Crop | undefined {
  if (isCorner(handle) || !isCroppableNode(node)) return undefined;

  const natural = naturalSizeOf(findNodeMedia(node.id));
  return natural
    ? cropOrDefault(node, frame.width / frame.height, natural.width / natural.height)
    : normalizedCrop(node);
}

/**
 * The coordinates of the edges that the handle moves; an axis it leaves alone has none. For a
 * frame at x 100 and 200 wide, a right handle gives 300 and a left one 100.
 */
function movingEdges(frame: Frame, handle: Handle): Lines {
  return {
    x: handle.x === 0 ? [] : [frame.x + (handle.x > 0 ? frame.width : 0)],
    y: handle.y === 0 ? [] : [frame.y + (handle.y > 0 ? frame.height : 0)],
  };
}

export function startResize(press: Press, handle: Handle): void {
  const { canvas, nodes, frame } = gestureTargets();
  const lone = nodes.length === 1 ? nodes[0] : undefined;
  const crop = lone && cropToTrim(lone, frame, handle);
  // Snap lines run along the canvas axes, so the edges of a turned frame have nothing to line up
  // with.
  const isUpright = frame.rotation === 0;
  const snapping = createSnapping();

  trackGesture(press, {
    onClick: () => clickThrough(press),
    preview(drag) {
      const movement = snapping.movement(drag, isUpright ? movingEdges(frame, handle) : NO_LINES);
      // Computed from the frame at the press, so pressing or releasing Shift or Alt reshapes the
      // whole drag and not just what follows.
      const resized = resizeFrame(frame, handle, movement, {
        keepsRatio: keepsProportions(nodes, handle, drag.keys.shiftKey),
        fromCentre: drag.keys.altKey,
      });

      const changesOf = (node: PresetNode) => {
        // A crop is set only for a lone node, so the frame here is that node's own.
        if (crop) return cropChanges(node, dragCropHandle({ frame, crop }, handle, movement));
        // A lone node takes the new frame itself. One of several is carried from the old common
        // frame to its matching place in the new one.
        return resizeChanges(
          node,
          lone ? resized : carryFrame(frameOf(node, canvas), frame, resized),
          handle,
          canvas,
        );
      };
      const pending = new Map(nodes.map((node) => [node.id, changesOf(node)]));
      // Measured from the pending changes and not from resized, since text height or a crop can
      // make the result differ from the frame that was asked for.
      const shown = selectionFrameOf(
        nodes.map((node) => ({ ...node, ...pending.get(node.id) })),
        canvas,
      );

      return {
        pending,
        guides: isUpright ? snapping.guides(drag, shown) : NO_LINES,
        readout: `${Math.round(shown.width)} × ${Math.round(shown.height)}`,
      };
    },
  });
}
