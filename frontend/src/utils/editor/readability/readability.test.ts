/*
 * Runs the backdrop sampling and the verdict together, on a white text over a single layer. The
 * cases cover what the layer does to the verdict, which sources are reported as pending, which
 * fixes are offered, and when the cache key changes. No real pictures are decoded; a tiny pixel
 * array takes their place.
 */
import { PROJECTOR_CANVAS_SIZE as canvas } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { textNode } from '@shared/presets/testing/presetOf';
import { expect, it } from 'vitest';
import { frameOf } from '../geometry/frame';
import { readabilityCacheKey, type Sample, sampleBackdropBehind } from './backdrop';
import { assessTextReadability, suggestReadabilityFixes } from './verdict';

const BLACK = { r: 0, g: 0, b: 0 };
const WHITE_TEXT = textNode('verse', { zIndex: 10, fill: '#FFFFFF', fontSize: 40 });
/**
 * Two pixels, the left one black and the right one white, so a crop to the left half leaves only
 * black.
 */
const BLACK_THEN_WHITE = {
  width: 2,
  height: 1,
  data: new Uint8ClampedArray([0, 0, 0, 255, 255, 255, 255, 255]),
};
const FADE = JSON.stringify({
  stops: [
    { color: '#FFFFFF', position: 0 },
    { color: 'transparent', position: 100 },
  ],
});

function backdropOf(layer: Partial<PresetNode>, base: Sample = BLACK) {
  // A white plate over the whole canvas, unless `layer` replaces some of its fields.
  const behind: PresetNode = {
    id: 'behind',
    type: 'shape',
    x: 0,
    y: 0,
    width: 1,
    height: 1,
    fill: '#FFFFFF',
    ...layer,
  };
  // `undefined` means "not decoded yet"; `null` would mean a picture that cannot be read.
  const pixelsOf = (source: string) => (source === 'loaded' ? BLACK_THEN_WHITE : undefined);

  return sampleBackdropBehind(WHITE_TEXT, frameOf(WHITE_TEXT, canvas), {
    nodes: [WHITE_TEXT, behind],
    canvas,
    base,
    pixelsOf,
  });
}

it.each<[string, Partial<PresetNode>, string]>([
  ['white', {}, 'hard-to-read'],
  ['a faint veil', { opacity: 0.2 }, 'ok'],
  ['a shape in front of it', { zIndex: 20 }, 'ok'],
  ['a white fade', { fill: FADE }, 'hard-to-read'],
  ['a blend mode', { blendMode: 'screen' }, 'unknown'],
  ['a half-white photo', { type: 'image', src: 'loaded' }, 'hard-to-read'],
  ['its dark half', { type: 'image', src: 'loaded', crop: { x: 0, y: 0, width: 0.5, height: 1 } }, 'ok'],
  ['a photo that is still loading', { type: 'image', src: 'loading' }, 'unknown'],
])('judges white text with %s', (_, layer, status) => {
  expect(assessTextReadability(WHITE_TEXT, backdropOf(layer).samples).status).toBe(status);
});

it('gives no verdict over the unseen camera, and says what it is waiting for', () => {
  // With the layer hidden and no known base, every sample is null.
  expect(assessTextReadability(WHITE_TEXT, backdropOf({ visible: false }, null).samples).status).toBe(
    'unknown',
  );
  expect(backdropOf({ type: 'video', poster: 'loading' }).pendingSources).toEqual(['loading']);
});

it('offers only fixes that work: a thin outline does not carry large type', () => {
  const labelsFor = (fontSize: number) =>
    suggestReadabilityFixes({ ...WHITE_TEXT, fontSize }, backdropOf({}).samples).map(({ label }) => label);

  // The least useful outline is 3 at size 40 and 6 at size 100, which is why the outline fix
  // appears only here. Black text would work as well, but the limit of three cuts it off.
  expect(labelsFor(40)).toEqual(['Add shadow', 'Add outline', 'Add text bar']);
  expect(labelsFor(100)).toEqual(['Add shadow', 'Add text bar', 'Use black text']);
});

it('samples again when what lies under a text changes, and not for its own look or for what lies elsewhere', () => {
  const plate: PresetNode = { id: 'plate', type: 'shape', x: 0, y: 0, width: 1, height: 1, fill: '#FFFFFF' };
  const keyOf = (text: PresetNode, ...others: PresetNode[]) =>
    readabilityCacheKey(text, frameOf(text, canvas), {
      nodes: [text, ...others],
      canvas,
      base: BLACK,
      // The key is built from the nodes and the base, without reading pixels.
      pixelsOf: () => null,
    });
  const key = keyOf(WHITE_TEXT, plate);

  // The second plate starts two canvas widths to the right, so it does not reach under the text.
  expect(keyOf({ ...WHITE_TEXT, fill: '#000000' }, plate, { ...plate, x: 2 })).toBe(key);
  expect(keyOf(WHITE_TEXT, { ...plate, opacity: 0.5 })).not.toBe(key);
  // A negative `zIndex` puts the text below the plate, which leaves no layer under it.
  expect(keyOf({ ...WHITE_TEXT, zIndex: -1 }, plate)).not.toBe(key);
});
