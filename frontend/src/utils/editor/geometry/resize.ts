import type { CanvasSize } from '@shared/presets/canvas';
import { type Point, type PresetNode, textResizeMode } from '@shared/presets/node';
import { isCroppableNode } from '@shared/presets/style/crop';
import { clamp } from '@shared/utils/clamp';
import type { NodeChanges } from '../document/links';
import { boxAround, centreOf, deltaInFrame, type Frame, reframe, turn } from './frame';
import { type Handle, isCorner } from './handles';

const MIN_BOX_SIZE = 10;
const FONT_SIZES = { smallest: 8, largest: 400 };

/** A photo is never stretched. Shapes keep their proportions on a corner, text only with Shift. */
export function keepsProportions(
  nodes: readonly PresetNode[],
  handle: Handle,
  isShiftHeld: boolean,
): boolean {
  if (nodes.some(isCroppableNode)) return true;
  if (nodes.every((node) => node.type === 'text')) return isShiftHeld && nodes.length === 1;

  return isCorner(handle) && !isShiftHeld;
}

/** On a corner: the smallest box of the ratio that holds the dragged one. */
function ratioLockedSize({ width, height }: CanvasSize, ratio: number, handle: Handle): CanvasSize {
  const followsWidth = handle.y === 0 || (handle.x !== 0 && width / height > ratio);
  const lockedWidth = Math.max(followsWidth ? width : height * ratio, MIN_BOX_SIZE, MIN_BOX_SIZE * ratio);

  return { width: lockedWidth, height: lockedWidth / ratio };
}

/** The frame after a handle moved by `movement` on the canvas. The opposite side, or the centre, stays. */
export function resizeFrame(
  frame: Frame,
  handle: Handle,
  movement: Point,
  { keepsRatio, fromCentre }: { keepsRatio: boolean; fromCentre: boolean },
): Frame {
  const unmirrored = { ...frame, isFlippedX: false, isFlippedY: false };
  const delta = deltaInFrame(unmirrored, movement);
  const sides = fromCentre ? 2 : 1;
  const dragged = {
    width: Math.max(MIN_BOX_SIZE, Math.round(frame.width + delta.x * handle.x * sides)),
    height: Math.max(MIN_BOX_SIZE, Math.round(frame.height + delta.y * handle.y * sides)),
  };
  const hasRatio = keepsRatio && frame.width > 0 && frame.height > 0;
  const size = hasRatio ? ratioLockedSize(dragged, frame.width / frame.height, handle) : dragged;

  const pull = fromCentre ? { x: 0, y: 0 } : handle;
  const centre = {
    x: (frame.width + (size.width - frame.width) * pull.x) / 2,
    y: (frame.height + (size.height - frame.height) * pull.y) / 2,
  };
  const { x, y } = reframe(unmirrored, boxAround(centre, size));
  return { ...frame, x, y, ...size };
}

/** Where a member of a selection goes when the upright frame around them all changes. */
export function carryFrame(member: Frame, from: Frame, to: Frame): Frame {
  const scaleX = to.width / from.width;
  const scaleY = to.height / from.height;
  const stretched = (side: Point) => {
    const { x, y } = turn(side, member.rotation);
    return Math.max(1, Math.hypot(x * scaleX, y * scaleY));
  };

  const centre = centreOf(member);
  return {
    ...member,
    ...boxAround(
      { x: to.x + (centre.x - from.x) * scaleX, y: to.y + (centre.y - from.y) * scaleY },
      { width: stretched({ x: member.width, y: 0 }), height: stretched({ x: 0, y: member.height }) },
    ),
  };
}

function scaledStyle(node: PresetNode, ratio: number): NodeChanges {
  const { shadow, strokeWidth, effectPadding, fontSize, letterSpacing } = node;
  const scaled = (length: number) => Math.round(length * ratio * 10) / 10;
  const scaledPoint = ({ x, y }: Point) => ({ x: scaled(x), y: scaled(y) });

  return {
    ...(shadow && {
      shadow: {
        ...shadow,
        radius: scaled(shadow.radius),
        offset: shadow.offset && scaledPoint(shadow.offset),
      },
    }),
    ...(strokeWidth && { strokeWidth: scaled(strokeWidth) }),
    ...(effectPadding && { effectPadding: scaledPoint(effectPadding) }),
    ...(fontSize && {
      fontSize: Math.round(clamp(fontSize * ratio, FONT_SIZES.smallest, FONT_SIZES.largest)),
    }),
    ...(letterSpacing && { letterSpacing: scaled(letterSpacing) }),
  };
}

/** A corner scales the type and the effects with the box. Setting a text's height by hand fixes it. */
export function styleAfterResize(node: PresetNode, handle: Handle, widthRatio: number): NodeChanges {
  const style = isCorner(handle) && Number.isFinite(widthRatio) ? scaledStyle(node, widthRatio) : {};
  if (node.type !== 'text') return style;

  const resizeMode = handle.x === 0 ? 'fixed' : textResizeMode(node.resizeMode, node.autoHeight);
  return { ...style, resizeMode, autoHeight: resizeMode === 'auto-height' };
}

/** The frame at another height, with the text staying where its vertical alignment holds it. */
export function withTextHeight(
  frame: Frame,
  height: number,
  verticalAlign: PresetNode['verticalAlign'],
): Frame {
  const anchor = { top: 0, middle: 0.5, bottom: 1 }[verticalAlign ?? 'middle'];
  return reframe(frame, { x: 0, y: (frame.height - height) * anchor, width: frame.width, height });
}
