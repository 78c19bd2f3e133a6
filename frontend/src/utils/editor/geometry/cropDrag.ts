/*
 * Turns pointer movements into a new frame and crop for a photo. Movements are first converted to
 * the frame's own axes, which takes care of rotation and mirroring. Dragging a handle changes box
 * and crop together, and the box is then placed back on the canvas; dragging the picture changes
 * the crop alone.
 */
import type { Box, Point } from '@shared/presets/node';
import type { Crop } from '@shared/presets/style/crop';
import { type CropEdge, dragCropEdge, panCrop } from '@shared/presets/style/cropEditing';
import { deltaInFrame, type Frame, reframe } from './frame';
import { cropEdgesOf, type Handle } from './handles';

export interface CroppedFrame {
  frame: Frame;
  crop: Crop;
}

type CroppedBox = { box: Box; crop: Crop };

/**
 * Multiplying a growth in size by this sign gives the edge's movement, as left and top edges grow
 * the box by moving backwards.
 */
const outward = (edge: CropEdge) => (edge === 'left' || edge === 'top' ? -1 : 1);

const moveEdge = (from: CroppedBox, edge: CropEdge | undefined, delta: number) =>
  edge ? dragCropEdge(from.box, from.crop, edge, delta) : from;

function moveCornerInRatio(
  start: CroppedBox,
  across: CropEdge,
  down: CropEdge,
  deltaX: number,
  ratio: number,
) {
  // Only the horizontal movement counts here. A 400 by 200 box dragged by 300 at ratio 2 asks for
  // 700 by 350; if the picture allows a height of just 240, the width is redone from the start as
  // 480.
  const widened = moveEdge(start, across, deltaX);
  const { height } = moveEdge(
    widened,
    down,
    (widened.box.width / ratio - start.box.height) * outward(down),
  ).box;

  // The height may have met the picture's edge first, so the width follows what it achieved.
  const matched = moveEdge(start, across, (height * ratio - start.box.width) * outward(across));
  return moveEdge(matched, down, (height - start.box.height) * outward(down));
}

/** Moves the box's edges under a handle while the picture stands still. */
export function dragCropHandle(
  { frame, crop }: CroppedFrame,
  handle: Handle,
  movement: Point,
  ratio?: number,
): CroppedFrame {
  const edges = cropEdgesOf(handle, frame.isFlippedX, frame.isFlippedY);
  const delta = deltaInFrame(frame, movement);
  const start = { box: { x: 0, y: 0, width: frame.width, height: frame.height }, crop };

  const moved =
    ratio && edges.x && edges.y
      ? moveCornerInRatio(start, edges.x, edges.y, delta.x, ratio)
      : moveEdge(moveEdge(start, edges.x, delta.x), edges.y, delta.y);
  return { frame: reframe(frame, moved.box), crop: moved.crop };
}

/** Moves the picture behind the box, the way the pointer went. */
export function dragCropPicture({ frame, crop }: CroppedFrame, movement: Point): CroppedFrame {
  const { x, y } = deltaInFrame(frame, movement);
  return { frame, crop: panCrop(crop, (-x * crop.width) / frame.width, (-y * crop.height) / frame.height) };
}
