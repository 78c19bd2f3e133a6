/*
 * Checks the frame, crop, resize and snapping helpers against worked numbers. The first group
 * repeats its cases for four rotations, each plain and mirrored. Its resize and crop-edge cases
 * define the movement along the frame's axes and turn it onto the canvas, so one expected size
 * holds for each pose.
 */
import { PROJECTOR_CANVAS_SIZE as CANVAS } from '@shared/presets/canvas';
import type { Point, PresetNode } from '@shared/presets/node';
import { cropBoxRect } from '@shared/presets/style/crop';
import { describe, expect, it } from 'vitest';
import { type CroppedFrame, dragCropHandle, dragCropPicture } from './cropDrag';
import { type Frame, frameChanges, frameOf, pointOnCanvas, touchesFrame, turn, uprightFrame } from './frame';
import type { Handle } from './handles';
import { resizeFrame, styleAfterResize, withTextHeight } from './resize';
import { linesOf, snapAngle, snapMovement } from './snapping';

const EAST: Handle = { id: 'e', x: 1, y: 0 };
const SOUTH_EAST: Handle = { id: 'se', x: 1, y: 1 };
const BOX = uprightFrame({ x: 100, y: 100, width: 400, height: 200 });
const NODE: PresetNode = { id: 'node', type: 'image', x: 0.25, y: 0.25, width: 0.25, height: 0.2 };

const near = ({ x, y }: Point) => ({ x: expect.closeTo(x, 2), y: expect.closeTo(y, 2) });

const POSES = [0, 30, 90, 270].flatMap((rotation) =>
  [false, true].map((isFlippedX) => ({ rotation, isFlippedX })),
);

describe.each(POSES)('turned by $rotation, mirrored: $isFlippedX', (pose) => {
  const frame = { ...BOX, ...pose };
  // The crop shows half the picture each way, so the whole picture is 800 by 400, with 200 pixels
  // hidden on both the left and the right.
  const cropped = { frame, crop: { x: 0.25, y: 0.25, width: 0.5, height: 0.5 } };
  const pictureCorner = (at: CroppedFrame) => pointOnCanvas(at.frame, cropBoxRect(at.crop, at.frame));

  it('a resize leaves the opposite corner where it was', () => {
    // Mirroring is dropped here because resizing works on unmirrored axes. With it, the point 0, 0
    // would land on the side being dragged.
    const corner = (of: Frame) => pointOnCanvas({ ...of, isFlippedX: false }, { x: 0, y: 0 });
    const resized = resizeFrame(frame, SOUTH_EAST, turn({ x: 200, y: 10 }, pose.rotation), {
      keepsRatio: true,
      fromCentre: false,
    });

    // The drag alone gives 600 by 210. That is wider than the ratio of 2, so the height follows
    // the width to 300.
    expect(resized).toMatchObject({ width: 600, height: 300 });
    expect(corner(resized)).toEqual(near(corner(frame)));
  });

  it("a photo's edge uncovers it up to its own edge, while it stands still", () => {
    const dragged = dragCropHandle(cropped, EAST, turn({ x: 900, y: 0 }, pose.rotation));

    expect(dragged.frame.width).toBeCloseTo(600);
    expect(pictureCorner(dragged)).toEqual(near(pictureCorner(cropped)));
  });

  it('the picture follows the pointer behind its box', () => {
    const { x, y } = pictureCorner(cropped);
    expect(pictureCorner(dragCropPicture(cropped, { x: 30, y: -20 }))).toEqual(
      near({ x: x + 30, y: y - 20 }),
    );
  });

  it('a photo is seen in the frame that it was given', () => {
    const photo = { ...NODE, scaleX: pose.isFlippedX ? -1 : 1 };
    expect(frameOf({ ...photo, ...frameChanges(photo, frame, CANVAS) }, CANVAS)).toEqual(frame);
  });
});

it('stores a photo that was turned on its side in an upright box, as the outputs draw it', () => {
  expect(frameChanges(NODE, { ...BOX, rotation: 90 }, CANVAS)).toMatchObject({
    width: 200 / 1920,
    height: 400 / 1080,
  });
});

it('keeps the shape of a crop whose corner meets the edge of the picture', () => {
  // The picture is 400 pixels high and the crop starts at 0.4, so the box can reach a height of
  // 240, and the ratio makes the width 480.
  const crop = { x: 0, y: 0.4, width: 0.5, height: 0.5 };
  const { frame } = dragCropHandle({ frame: BOX, crop }, SOUTH_EAST, { x: 300, y: 0 }, 2);

  expect([frame.width, frame.height]).toEqual([expect.closeTo(480), expect.closeTo(240)]);
});

it('resizes about the centre with Alt, and never below ten pixels', () => {
  const free = { keepsRatio: false, fromCentre: true };

  // Both sides move, so 50 pixels add 100 to the width and take x from 100 to 50.
  expect(resizeFrame(BOX, EAST, { x: 50, y: 0 }, free)).toMatchObject({ x: 50, width: 500 });
  expect(resizeFrame(BOX, SOUTH_EAST, { x: -900, y: -900 }, free)).toMatchObject({ width: 10, height: 10 });
});

it('scales type and effects from a corner only, and keeps a text on its anchor', () => {
  const text: PresetNode = { ...NODE, type: 'text', fontSize: 300, strokeWidth: 2.5 };

  // The font size would be 450 but stops at 400, while the stroke's 3.75 rounds to one decimal.
  expect(styleAfterResize(text, SOUTH_EAST, 1.5)).toMatchObject({ fontSize: 400, strokeWidth: 3.8 });
  expect(styleAfterResize(text, EAST, 1.5)).not.toHaveProperty('fontSize');
  expect(withTextHeight(BOX, 50, 'bottom')).toMatchObject({ y: 250, height: 50 });
});

it('snaps to the nearest line or angle within reach', () => {
  const canvas = linesOf([{ x: 0, y: 0, ...CANVAS }]);

  // The box's centre would land at 956, within 5 pixels of the canvas centre at 960, so x gains 4.
  // No line is near enough vertically.
  expect(snapMovement({ x: 656, y: 50 }, linesOf([BOX]), canvas, 5)).toEqual({ x: 660, y: 50 });
  expect([13, 22].map(snapAngle)).toEqual([15, 22]);
});

it('does not count the empty corner beside a turned node as touching it', () => {
  const diamond = { ...uprightFrame({ x: 100, y: 100, width: 200, height: 200 }), rotation: 45 };
  const marqueeTo = (end: number) => ({ x: 0, y: 0, width: end, height: end });

  // The diamond's upright bounds begin near 59, but on the diagonal its edge lies near 129. A
  // marquee to 120 therefore overlaps the bounds only, and one to 140 meets the node itself.
  expect([120, 140].map((end) => touchesFrame(marqueeTo(end), diamond))).toEqual([false, true]);
});
