import { boxToFractions, type CanvasSize, denormalizeNode } from '@shared/presets/canvas';
import type { Box, Point, PresetNode } from '@shared/presets/node';
import { toNodeFrameDelta } from '@shared/presets/style/transforms';
import { innerRotationOf } from '@/utils/drawing/nodeBoxStyle';

/** A node as the eye sees it: a box in canvas pixels, mirrored and then turned about its centre. */
export interface Frame extends Box {
  rotation: number;
  isFlippedX: boolean;
  isFlippedY: boolean;
}

export const centreOf = (box: Box): Point => ({ x: box.x + box.width / 2, y: box.y + box.height / 2 });

export function boxAround(centre: Point, { width, height }: CanvasSize): Box {
  return { x: centre.x - width / 2, y: centre.y - height / 2, width, height };
}

export function turn({ x, y }: Point, degrees: number): Point {
  return toNodeFrameDelta(x, y, -degrees);
}

export function uprightFrame({ x, y, width, height }: Box): Frame {
  return { x, y, width, height, rotation: 0, isFlippedX: false, isFlippedY: false };
}

/**
 * A photo takes its quarter turns inside its stored box, and is mirrored after them. This converts
 * between that form and a frame, in either direction.
 */
function acrossInnerTurn(frame: Frame): Frame {
  const size = frame.rotation % 180 === 0 ? frame : { width: frame.height, height: frame.width };
  const rotation = frame.isFlippedX === frame.isFlippedY ? frame.rotation : (360 - frame.rotation) % 360;

  return { ...frame, ...boxAround(centreOf(frame), size), rotation };
}

export function frameOf(node: PresetNode, canvas: CanvasSize): Frame {
  const { x, y, width, height, rotation = 0, scaleX = 1, scaleY = 1 } = denormalizeNode(node, canvas);
  const frame = { x, y, width, height, rotation, isFlippedX: scaleX < 0, isFlippedY: scaleY < 0 };

  return innerRotationOf(node) === 0 ? frame : acrossInnerTurn(frame);
}

/** What to store so that the node is seen in this frame. Give it the node with its new crop, if it gets one. */
export function frameChanges(node: PresetNode, frame: Frame, canvas: CanvasSize): Box & { rotation: number } {
  const turnsInside = innerRotationOf({ ...node, rotation: frame.rotation }) !== 0;
  const stored = turnsInside ? acrossInnerTurn(frame) : frame;

  return { ...boxToFractions(stored, canvas), rotation: stored.rotation };
}

/** A movement on the canvas, along the frame's own unmirrored axes. */
export function deltaInFrame(frame: Frame, { x, y }: Point): Point {
  return toNodeFrameDelta(x, y, frame.rotation, frame.isFlippedX, frame.isFlippedY);
}

/** A canvas point, measured from the frame's own top-left corner. */
export function pointInFrame(frame: Frame, point: Point): Point {
  const centre = centreOf(frame);
  const { x, y } = deltaInFrame(frame, { x: point.x - centre.x, y: point.y - centre.y });

  return { x: x + frame.width / 2, y: y + frame.height / 2 };
}

export function containsPoint(frame: Frame, point: Point): boolean {
  const { x, y } = pointInFrame(frame, point);
  return x >= 0 && y >= 0 && x <= frame.width && y <= frame.height;
}

/** Such a frame leaves no more than a pixel's rounding of the canvas free. */
export function fillsCanvas(frame: Frame, { width, height }: CanvasSize): boolean {
  const xs = [1, width - 1];
  return [1, height - 1].every((y) => xs.every((x) => containsPoint(frame, { x, y })));
}

export function pointOnCanvas(frame: Frame, point: Point): Point {
  const centre = centreOf(frame);
  const x = (point.x - frame.width / 2) * (frame.isFlippedX ? -1 : 1);
  const y = (point.y - frame.height / 2) * (frame.isFlippedY ? -1 : 1);
  const offset = turn({ x, y }, frame.rotation);

  return { x: centre.x + offset.x, y: centre.y + offset.y };
}

/** The frame of a box given in the frame's own coordinates. Edges that did not move stay where they were. */
export function reframe(frame: Frame, box: Box): Frame {
  return { ...frame, ...boxAround(pointOnCanvas(frame, centreOf(box)), box) };
}

/** The upright box that a turned frame covers. */
export function visualBounds(frame: Frame): Box {
  const across = turn({ x: frame.width, y: 0 }, frame.rotation);
  const down = turn({ x: 0, y: frame.height }, frame.rotation);

  return boxAround(centreOf(frame), {
    width: Math.abs(across.x) + Math.abs(down.x),
    height: Math.abs(across.y) + Math.abs(down.y),
  });
}

export function unionOf(boxes: readonly Box[]): Box {
  const x = Math.min(...boxes.map((box) => box.x));
  const y = Math.min(...boxes.map((box) => box.y));
  const right = Math.max(...boxes.map((box) => box.x + box.width));
  const bottom = Math.max(...boxes.map((box) => box.y + box.height));

  return { x, y, width: right - x, height: bottom - y };
}

export function boxBetween(from: Point, to: Point): Box {
  return unionOf([from, to].map((point) => ({ ...point, width: 0, height: 0 })));
}

/** Whether an upright box overlaps a turned frame: two rectangles that are apart are so along one's axes. */
export function touchesFrame(box: Box, frame: Frame): boolean {
  const overlaps = (a: Box, b: Box) =>
    a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
  const boxSeenFromFrame = visualBounds({
    ...uprightFrame(boxAround(pointInFrame(frame, centreOf(box)), box)),
    rotation: frame.rotation,
  });

  return overlaps(box, visualBounds(frame)) && overlaps(boxSeenFromFrame, { ...frame, x: 0, y: 0 });
}
