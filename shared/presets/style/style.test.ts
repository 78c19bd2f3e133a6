/*
 * Checks the crop arithmetic, the node transforms and the CSS written for fills, shadows and
 * corners. The crop cases share one box and one crop, and a drag is judged by where `cropBoxRect`
 * puts the whole picture afterwards.
 */
import { describe, expect, test } from 'vitest';
import { cropBoxRect, normalizedCrop } from './crop';
import { applyCropRatio, cropZoomLevel, dragCropEdge, refitCropToSource, zoomCropTo } from './cropEditing';
import { fillCss } from './fill';
import { cssShadowOf } from './shadow';
import { nodeCornerRadius } from './shapes';
import { cssTransformOf, toNodeFrameDelta } from './transforms';

describe('crops', () => {
  // The crop shows half the picture's width across 400 pixels, so the whole picture is 800 by 400
  // and starts 200 to the left of the box, at 300.
  const box = { x: 500, y: 0, width: 400, height: 400 };
  const crop = { x: 0.25, y: 0, width: 0.5, height: 1 };

  test('a stored crop is kept, brought into range or refused', () => {
    // `toBe` asks for the same object: a crop already in range is returned without a copy.
    expect(normalizedCrop({ crop })).toBe(crop);
    // The height is cut to 1, which leaves 0 as the only y, and a width of 0.5 lets x go no
    // further than 0.5.
    expect(normalizedCrop({ crop: { x: 0.75, y: -1, width: 0.5, height: 3 } })).toEqual({ ...crop, x: 0.5 });
    expect(normalizedCrop({ crop: { ...crop, width: 0 } })).toBeUndefined();
    expect(normalizedCrop({ crop: { ...crop, x: Number.NaN } })).toBeUndefined();
  });

  // Only 200 pixels of picture are hidden on each side, so a drag of 300 outwards stops at a width
  // of 600. Dragging inwards by 900 stops at the minimum size of 20, and a delta that is not a
  // number changes nothing.
  test.each([
    ['right', 300, { x: 500, width: 600 }],
    ['left', -300, { x: 300, width: 600 }],
    ['right', -900, { x: 500, width: 20 }],
    ['top', 100, { y: 100, height: 300 }],
    ['bottom', Number.NaN, box],
  ] as const)('dragging the %s edge by %d leaves the picture where it is', (edge, delta, expected) => {
    const dragged = dragCropEdge(box, crop, edge, delta);
    const picture = cropBoxRect(dragged.crop, dragged.box);

    expect(dragged.box).toMatchObject(expected);
    expect([dragged.box.x + picture.x, dragged.box.y + picture.y, picture.width, picture.height]).toEqual([
      300, 0, 800, 400,
    ]);
  });

  test('zooming, a new ratio and a new picture never stretch the picture', () => {
    // The covering crop for a square box and a 2:1 picture is 0.5 by 1, so zoom 2 halves both
    // sides about the same centre.
    const zoomed = zoomCropTo(crop, 2, 1, 2);

    expect(zoomed).toEqual({ x: 0.375, y: 0.25, width: 0.25, height: 0.5 });
    expect(cropZoomLevel(zoomed, 1, 2)).toBe(2);
    // The larger side, 0.5, gives a zoom of 2, applied to a square picture whose covering crop is
    // the whole of it.
    expect(refitCropToSource(zoomed, 1, 1)).toEqual({ x: 0.25, y: 0.25, width: 0.5, height: 0.5 });
    // Box and crop both keep their width and lose half their height, so the picture keeps its
    // scale.
    expect(applyCropRatio(box, crop, 2, 2)).toEqual({
      box: { x: 500, y: 100, width: 400, height: 200 },
      crop: { x: 0.25, y: 0.25, width: 0.5, height: 0.5 },
    });
  });
});

test('transforms name only what differs from the default', () => {
  expect(cssTransformOf({ rotation: 0, scaleX: 1 })).toBeUndefined();
  expect(cssTransformOf({ rotation: 90, scaleY: -1 })).toBe('rotate(90deg) scaleY(-1)');
  // `toEqual` tells 0 from -0, so this also covers the zero added to the result.
  expect(toNodeFrameDelta(10, 0, 360, true, true)).toEqual({ x: -10, y: 0 });
  expect(toNodeFrameDelta(10, 0, 90)).toEqual({ x: expect.closeTo(0), y: -10 });
});

// Text that names a resource to load gives no CSS. In the last case the stop that is no colour is
// dropped, and the one left paints as a plain colour.
test.each([
  ['hsl(120deg 50% 50% / 0.5)', 'hsl(120deg 50% 50% / 0.5)'],
  ['linear-gradient(to right, rgb(1, 2, 3), blue 40%)', 'linear-gradient(to right, rgb(1, 2, 3), blue 40%)'],
  ['url(https://example.com/a.png)', undefined],
  ['red url(//example.com/a.png)', undefined],
  ['linear-gradient(red, blue), url(//example.com/a.png)', undefined],
  ['image-set("https://example.com/a.png" 1x)', undefined],
  ['{broken', undefined],
  [JSON.stringify({ stops: [{ color: 'red, url(//example.com/a)', position: 0 }] }), undefined],
  [
    JSON.stringify({
      stops: [
        { color: 'url(//example.com/a)', position: 0 },
        { color: 'red', position: 9 },
      ],
    }),
    'red',
  ],
])('the fill %s is drawn as %s', (fill, css) => {
  expect(fillCss(fill)).toBe(css);
});

test('shadows, fills and corners become CSS', () => {
  const shadow = { color: '#000000', opacity: 0.6, radius: 8, offset: { x: 2, y: 3 } };
  const stops = [
    { color: 'blue', position: 100 },
    { color: 'red', position: 0 },
  ];

  expect(cssShadowOf(shadow)).toBe('2px 3px 8px rgba(0,0,0,0.6)');
  expect(cssShadowOf({ ...shadow, enabled: false })).toBe('none');
  expect(fillCss(JSON.stringify({ direction: 'to-right', stops }))).toBe(
    'linear-gradient(90deg, red 0%, blue 100%)',
  );
  // The four radii win over the single one, and 9999 is cut to half the shorter side, 60 / 2.
  expect(nodeCornerRadius({ cornerRadius: 4, cornerRadii: [9999, 0, 8, 0] }, 200, 60)).toBe(
    '30px 0px 8px 0px',
  );
});
