/*
 * Checks how resizedTo and turnedTo change a node's box. Inputs and expectations are worked out in
 * pixels of the 1920 by 1080 projector canvas, while the nodes themselves hold fractions of it.
 */
import { boxToFractions, PROJECTOR_CANVAS_SIZE as CANVAS, denormalizeNode } from '@shared/presets/canvas';
import type { PresetNodeType } from '@shared/presets/node';
import { expect, it } from 'vitest';
import { resizedTo, turnedTo } from './boxFields';

const nodeOf = (type: PresetNodeType, width: number, height: number) => ({
  id: 'node',
  type,
  ...boxToFractions({ x: 0, y: 0, width, height }, CANVAS),
});

// Going from 400 to 600 makes 101 into 151.5, rounded to 152 for a text; 333 * 0.6 = 199.8 stays
// as it is for a photo.
it.each([
  ['a text follows in whole pixels', nodeOf('text', 400, 101), 152],
  ['a photo follows exactly', nodeOf('image', 1000, 333), 199.8],
])('with proportions kept, %s', (_case, node, height) => {
  const changes = resizedTo(node, 'width', 600, true, CANVAS);

  expect(changes.width).toBe(600 / 1920);
  expect(changes.height).toBeCloseTo(height / 1080, 8);
});

// A side of zero, or of a fraction of a pixel such as 0.2, gives no usable ratio.
it.each([
  ['are not kept', nodeOf('shape', 400, 100), false],
  ['are lost to a width of nothing', nodeOf('shape', 0, 100), true],
  ['are lost to a height of nothing', nodeOf('shape', 100, 0.2), true],
])('leaves the other side alone when proportions %s', (_case, node, inProportion) => {
  expect(resizedTo(node, 'width', 960, inProportion, CANVAS)).toEqual({ width: 0.5 });
  expect(resizedTo(node, 'height', 540, inProportion, CANVAS)).toEqual({ height: 0.5 });
});

it('turns the whole box of a photo, which takes a quarter turn inside it', () => {
  const photo = { ...nodeOf('image', 800, 600), x: 0.5, y: 0.5 };
  const turned = { ...photo, ...turnedTo(photo, -90, CANVAS) };

  // The centre stays at 1360, 840 while the sides swap: 1360 - 300 = 1060 and 840 - 400 = 440. The
  // angle of -90 is stored as 270.
  expect(denormalizeNode(turned, CANVAS)).toMatchObject({
    x: 1060,
    y: 440,
    width: 600,
    height: 800,
    rotation: 270,
  });
  expect({ ...turned, ...turnedTo(turned, 0, CANVAS) }).toMatchObject({ ...photo, rotation: 0 });
});
