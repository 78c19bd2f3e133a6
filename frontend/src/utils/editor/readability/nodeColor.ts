/*
 * Tells what a node paints at one point of its own frame. The point is first tested against the
 * node's outline; a shape then answers from its fill, and other nodes from decoded pixels that a
 * callback supplies. The two special answers must stay apart: "miss" lets whatever lies below show
 * through, while "unknown" means that the colour there cannot be determined.
 */
import { parseColorRgba, type Rgba } from '@shared/color/color';
import { blendOver } from '@shared/color/contrast';
import type { CanvasSize } from '@shared/presets/canvas';
import type { Box, GradientFill, Point, PresetNode } from '@shared/presets/node';
import { cropBoxRect, normalizedCrop, normalizedFit } from '@shared/presets/style/crop';
import { linearGradientAngle, parseGradientFill, radialGradientPosition } from '@shared/presets/style/fill';
import { cornerRadiiOf, shapeKindOf } from '@shared/presets/style/shapes';
import { clamp } from '@shared/utils/clamp';
import { boxAround } from '../geometry/frame';

export type Pixels = Pick<ImageData, 'width' | 'height' | 'data'>;

/** What a node paints at a point: a colour, nothing, or something that cannot be told. */
export type NodeColor = Rgba | 'miss' | 'unknown';

/**
 * Stands in for the part of a video's box that its picture leaves uncovered.
 */
const LETTERBOX: Rgba = { r: 0, g: 0, b: 0, a: 1 };

function isInsideRoundedBox(
  { cornerRadius = 0, cornerRadii }: PresetNode,
  size: CanvasSize,
  { x, y }: Point,
): boolean {
  const radii = cornerRadiiOf(
    cornerRadii ?? [cornerRadius, cornerRadius, cornerRadius, cornerRadius],
    size.width,
    size.height,
  );
  // Outside the box one of these distances is negative. That pushes the final sum over the radius,
  // so such a point fails even where the corner is square.
  const fromSide = Math.min(x, size.width - x);
  const fromEnd = Math.min(y, size.height - y);
  const isLeft = fromSide === x;
  // The radii run clockwise from the top left: 0 top left, 1 top right, 2 bottom right, 3 bottom
  // left.
  const radius = fromEnd === y ? radii[isLeft ? 0 : 1] : radii[isLeft ? 3 : 2];

  // With a radius of 10, the point (2, 2) gives hypot(8, 8) = 11.3 and is cut off, while (4, 4)
  // gives 8.5 and is inside.
  return Math.hypot(Math.max(0, radius - fromSide), Math.max(0, radius - fromEnd)) <= radius;
}

function pointInsideShape(node: PresetNode, size: CanvasSize, point: Point): boolean {
  const across = Math.abs(point.x / size.width - 0.5);
  const down = point.y / size.height;
  const kind = node.type === 'shape' ? shapeKindOf(node.shapeType) : 'rectangle';

  if (kind === 'circle') return Math.hypot(across, down - 0.5) <= 0.5;
  // The tip is at the top middle, and halfway down the shape reaches a quarter of the width to
  // either side. Above the box `down` is negative, so the second test fails by itself.
  if (kind === 'triangle') return down <= 1 && across <= down / 2;
  return isInsideRoundedBox(node, size, point);
}

function gradientPositionAt(
  { type, direction }: GradientFill,
  { width, height }: CanvasSize,
  point: Point,
): number {
  const x = point.x - width / 2;

  if (type === 'radial') {
    const place = radialGradientPosition(direction);
    // The vertical reach is measured to the farther edge, so a farthest corner gives hypot(1, 1) /
    // √2 = 1, the end of the gradient.
    const centreY = { 'center top': 0, 'center bottom': height }[place] ?? height / 2;
    return (
      Math.hypot(x / (width / 2), (point.y - centreY) / Math.max(centreY, height - centreY)) / Math.SQRT2
    );
  }

  const radians = (linearGradientAngle(direction) * Math.PI) / 180;
  const [sin, cos] = [Math.sin(radians), Math.cos(radians)];
  // Angles run clockwise from "up", and y grows downwards, hence the minus. At 180 degrees this
  // comes to y / height: 0 at the top and 1 at the bottom.
  return 0.5 + (x * sin - (point.y - height / 2) * cos) / (Math.abs(width * sin) + Math.abs(height * cos));
}

function gradientColorAt(gradient: GradientFill, position: number): NodeColor {
  const percent = position * 100;
  const stops = gradient.stops.toSorted((a, b) => a.position - b.position);
  // Before the first stop or past the last, both ends become the same stop, and its colour simply
  // continues.
  const after = stops.find((stop) => stop.position >= percent) ?? stops.at(-1);
  const before = stops.findLast((stop) => stop.position < percent) ?? after;
  const [from, to] = [parseColorRgba(before?.color), parseColorRgba(after?.color)];
  if (!before || !after || !from || !to) return 'unknown';

  const share = clamp((percent - before.position) / (after.position - before.position || 1), 0, 1);
  // Halfway from opaque white to a clear stop, `a` is 0.5 and the clear stop weighs 0, so the
  // colour stays white. With `a` at 0 the plain share avoids dividing by zero.
  const a = from.a + (to.a - from.a) * share;
  // The browser weighs each stop by its alpha, so a fade to "transparent" does not pass through grey.
  return { ...blendOver(to, a > 0 ? (to.a * share) / a : share, from), a };
}

function shapeColorAt({ fill }: PresetNode, size: CanvasSize, point: Point): NodeColor {
  if (!fill) return 'miss';

  const gradient = parseGradientFill(fill);
  return gradient
    ? gradientColorAt(gradient, gradientPositionAt(gradient, size, point))
    : (parseColorRgba(fill) ?? 'unknown');
}

/** Where the whole picture lies in the node's box. */
function pictureRectOf(node: PresetNode, size: CanvasSize, picture: CanvasSize): Box {
  const crop = normalizedCrop(node);
  const fit = normalizedFit(node.fit);
  if (crop) return cropBoxRect(crop, size);
  if (fit === 'fill') return { ...size, x: 0, y: 0 };

  // A square picture of 100 in a box of 200 by 100 is doubled by "cover", while otherwise it keeps
  // its size and leaves 50 free at either side.
  const scale = (fit === 'cover' ? Math.max : Math.min)(
    size.width / picture.width,
    size.height / picture.height,
  );
  return boxAround(
    { x: size.width / 2, y: size.height / 2 },
    { width: picture.width * scale, height: picture.height * scale },
  );
}

function pictureColorAt(node: PresetNode, size: CanvasSize, point: Point, pixels: Pixels): NodeColor {
  const rect = pictureRectOf(node, size, pixels);
  const column = Math.floor(((point.x - rect.x) / rect.width) * pixels.width);
  const row = Math.floor(((point.y - rect.y) / rect.height) * pixels.height);
  const isOutside = column < 0 || row < 0 || column >= pixels.width || row >= pixels.height;
  if (isOutside) return node.type === 'video' ? LETTERBOX : 'miss';

  // Four bytes make a pixel: in a picture 10 wide, row 1 and column 2 start at byte 48.
  const at = (row * pixels.width + column) * 4;
  const [r = 0, g = 0, b = 0, alpha = 0] = pixels.data.subarray(at, at + 4);
  return { r, g, b, a: alpha / 255 };
}

/** `point` is measured in the node's own frame, whose size is `size`. */
export function sampleNodeColorAt(
  node: PresetNode,
  size: CanvasSize,
  point: Point,
  pixelsOf: (node: PresetNode) => Pixels | null | undefined,
): NodeColor {
  // Testing the outline first means that pixels are not requested for a point the node does not
  // cover.
  if (!pointInsideShape(node, size, point)) return 'miss';
  if (node.type === 'shape') return shapeColorAt(node, size, point);

  const pixels = pixelsOf(node);
  return pixels ? pictureColorAt(node, size, point, pixels) : 'unknown';
}
