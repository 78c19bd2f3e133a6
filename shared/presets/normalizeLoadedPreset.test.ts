/*
 * Checks that stored presets, whether old, incomplete or malformed, load as documents that have
 * the layouts the rest of the program draws from. Fixed examples cover missing layouts, older
 * names and guessed layouts, and a property test then feeds in random JSON. The table at the end
 * uses the same full-canvas picture to test which nodes count as covering the canvas.
 */
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { PROJECTOR_CANVAS_SIZE } from './canvas';
import { isFullCoverNode } from './fullCover';
import { LAYOUTS_BY_CATEGORY } from './layouts/layoutIds';
import { PresetLayouts } from './layouts/presetLayouts';
import type { PresetNode } from './node';
import { normalizeLoadedPreset } from './normalizeLoadedPreset';
import { textNode } from './testing/presetOf';

/**
 * Fills the canvas exactly, so it serves as a background here and as the covering node that the
 * last table varies.
 */
const photo: PresetNode = {
  id: 'photo',
  type: 'image',
  src: 'media://a.jpg',
  x: 0,
  y: 0,
  width: 1,
  height: 1,
};

describe('normalizeLoadedPreset', () => {
  it('draws a document without layouts, and gives its background to the layouts it lacks', () => {
    // The picture is listed after the text, yet must come out beneath it with zIndex 0. The bar
    // index counts from zero, so 1 becomes the second lyric line.
    const preset = normalizeLoadedPreset({
      category: 'song',
      nodes: [textNode('song-bar', { barIndex: 1 }), photo],
    });

    expect(PresetLayouts.getMainNodes(preset, 'lyrics')).toMatchObject([
      { id: 'photo', zIndex: 0 },
      { role: 'song-lyric-line-2', zIndex: 1 },
    ]);
    expect(PresetLayouts.getMainNodes(preset, 'song-title')[0]?.src).toBe(photo.src);
    expect(PresetLayouts.hasLayout(preset, 'lyrics-livestream')).toBe(true);
    expect(Object.keys(preset.layouts ?? {}).sort()).toEqual([...LAYOUTS_BY_CATEGORY.song].sort());
    // Loading a preset that is already normalized must change nothing.
    expect(normalizeLoadedPreset(preset)).toEqual(preset);
  });

  it('reads a box that was hidden by the older name as hidden', () => {
    const { nodes } = normalizeLoadedPreset({
      nodes: [textNode('verse', { visible: true, isVisible: false })],
    });

    expect(nodes).toEqual([expect.objectContaining({ visible: false })]);
    expect(nodes[0]).not.toHaveProperty('isVisible');
  });

  it.each([
    ['song-lyrics', 'lyrics'],
    ['verse', 'verse'],
    ['slide-body', 'body'],
  ] as const)('draws a "%s" design without a category in the layout "%s"', (role, layout) => {
    const preset = normalizeLoadedPreset({ nodes: [textNode(role)] });

    expect(PresetLayouts.getMainNodes(preset, layout)).toMatchObject([{ role }]);
  });

  // Nodes of a disabled stream are dropped, but the livestream layout itself must still exist,
  // empty.
  it.each([
    [true, ['verse-address']],
    [false, []],
  ])(
    'renames the old scripture layout and moves its stream nodes (enabled: %s)',
    (streamEnabled, twinRoles) => {
      const scripture = {
        mainNodes: [textNode('verse')],
        streamNodes: [textNode('verse-address')],
        streamEnabled,
      };
      const { layouts = {} } = normalizeLoadedPreset({ category: 'scripture', layouts: { scripture } });

      expect(Object.keys(layouts)).toEqual(['verse', 'verse-livestream']);
      expect(Object.keys(layouts.verse ?? {})).toEqual(['mainNodes']);
      expect(layouts['verse-livestream']?.mainNodes.map((node) => node.role)).toEqual(twinRoles);
    },
  );

  it('makes something drawable of any JSON', () => {
    const junk = fc.jsonValue({ maxDepth: 2 });
    // Besides plain junk, some lists hold records with the keys of a node but junk values, so the
    // test also gets past the first checks of shape.
    const nodes = fc.oneof(
      junk,
      fc.array(fc.record({ type: junk, x: junk, role: junk, fill: junk, text: junk })),
    );
    const layouts = fc.oneof(
      junk,
      fc.record({ body: fc.oneof(junk, fc.record({ mainNodes: nodes, extraPages: junk })) }),
    );

    fc.assert(
      fc.property(fc.record({ category: junk, canvasSize: junk, nodes, layouts }), (stored) => {
        // A throw fails the property as well, so this also requires that no input stops the
        // loading.
        expect(PresetLayouts.hasLayout(normalizeLoadedPreset(stored), 'title')).toBe(true);
      }),
    );
  });
});

// Each row changes the picture in one respect. Slight transparency passes at 0.95 but not at 0.85,
// a half turn still covers while 45 degrees bares the corners, and an x of 0.05 leaves a strip of
// 96 pixels on a canvas 1920 wide. A half-transparent fill fails even when written in capitals.
it.each<[Partial<PresetNode>, boolean]>([
  [{ opacity: 0.95 }, true],
  [{ opacity: 0.85 }, false],
  [{ rotation: 45 }, false],
  [{ rotation: 180 }, true],
  [{ x: 0.05 }, false],
  [{ type: 'shape', fill: '#000000' }, true],
  [{ type: 'shape', fill: 'RGBA(0,0,0,0.5)' }, false],
])('tells whether a full-canvas node with %j covers the canvas', (fields, covers) => {
  expect(isFullCoverNode({ ...photo, ...fields }, PROJECTOR_CANVAS_SIZE)).toBe(covers);
});
