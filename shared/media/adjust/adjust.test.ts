/*
 * Checks the path of an image adjustment from raw slider values to their normal form, on to the
 * recipe id hashed from that form, and to the rules for which nodes can be adjusted. The node
 * tests rely on the same normal form, since an adjustment that rounds away counts as none.
 */
import { describe, expect, test } from 'vitest';
import type { PresetNode } from '../../presets/node';
import { adjustRecipeId } from './adjustRecipe';
import { adjustValuesEqual, normalizeAdjustValues } from './adjustValues';
import { canAdjustNode, readImageAdjust } from './nodeAdjust';

const SOURCE = '0123456789abcdef';

test('slider values are rounded and limited, and whatever changes nothing is dropped', () => {
  const given = {
    exposure: 12.5,
    contrast: 0,
    vignette: -20,
    tint: '10',
    warmth: 250,
    shadows: NaN,
    blur: 3,
  };

  // 12.5 rounds to 13 and 250 is limited to 100. The vignette starts at 0, so -20 becomes 0 and
  // goes the way of the other zeros. Text, NaN and unknown keys are skipped.
  expect(normalizeAdjustValues(given)).toEqual({ exposure: 13, warmth: 100 });
  // 0.2 rounds to 0 and the array holds no slider key, so both sides are empty.
  expect(adjustValuesEqual({ tint: 0.2 }, [5])).toBe(true);
  expect(adjustValuesEqual({ tint: 1 }, {})).toBe(false);
});

describe('the recipe', () => {
  test('is the hash that designs on other computers already hold', async () => {
    // Of {"source":"0123456789abcdef","v":1,"values":{"blackPoint":-5,"exposure":13,"vignette":40}}
    expect(await adjustRecipeId(SOURCE, { vignette: 40, tint: 0, exposure: 12.6, blackPoint: -5 })).toBe(
      '983e369b5cb05940',
    );
  });

  // Upper-case hex is refused rather than lowered.
  test('needs a library id', async () => {
    await expect(adjustRecipeId(SOURCE.toUpperCase(), { tint: 1 })).rejects.toThrow(
      'adjust-recipe-bad-source-id',
    );
  });
});

test('an adjustment needs an original and a value', () => {
  expect(readImageAdjust({ adjust: { src: 'a.jpg', poster: '', tint: 4.4 } })).toEqual({
    src: 'a.jpg',
    tint: 4,
  });
  expect(readImageAdjust({ adjust: { src: 'a.jpg', tint: 0 } })).toBeUndefined();
  expect(readImageAdjust({ adjust: { src: '', tint: 4 } })).toBeUndefined();
});

// The extension is looked for before any `?` or `#`, so `b.gif` in a query does no harm. With an
// adjustment present its original is judged, so `copy.png` made from `a.webp` is refused.
test.each<[Partial<PresetNode>, boolean]>([
  [{ src: 'a.jpg?from=b.gif' }, true],
  [{ type: 'video' }, true],
  [{ src: 'a.GIF?v=2' }, false],
  [{ src: 'data:image/WebP;base64,AAAA' }, false],
  [{ src: 'copy.png', adjust: { src: 'a.webp', tint: 1 } }, false],
  [{ src: 'a.jpg', locked: true }, false],
  [{ src: 'a.svg', isSvg: true }, false],
  [{ type: 'shape', src: 'a.jpg' }, false],
  [{}, false],
])('%j can be adjusted: %s', (fields, expected) => {
  expect(canAdjustNode({ id: 'n', type: 'image', x: 0, y: 0, width: 1, height: 1, ...fields })).toBe(
    expected,
  );
});
