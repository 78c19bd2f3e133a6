/*
 * Checks how media references in a design are rewritten, counted and listed. `hosted` still points
 * at web addresses, while the last test uses a design that already points at library items.
 */
import { expect, it } from 'vitest';
import {
  countUncoveredMediaRefs,
  presetAdjustedMediaRefs,
  presetLibraryMediaIds,
  rewriteStorePresetMediaRefs,
} from './presetMediaRefs';

const assets = { video: { src: 'https://store.test/media/preview/a.mp4' } };
const hosted = {
  assets,
  layouts: [
    {
      nodes: [{ src: 'https://store.test/presets/p1/media/abc/a', poster: 'https://store.test/media/abc/b' }],
    },
  ],
  nodes: [{ poster: 'data:image/png;base64,AA' }],
};

it('rewrites hosted addresses at any depth, once, and leaves assets and inline posters alone', () => {
  const installed = new Map([['abc', { relPath: 'media-library/abc/original.mp4' }]]);
  const first = rewriteStorePresetMediaRefs(hosted, installed);

  // The installed item has no `thumbRelPath`, so the poster becomes empty, yet it counts as
  // rewritten.
  expect(first).toEqual({
    rewritten: 2,
    preset: { ...hosted, layouts: [{ nodes: [{ src: 'media-library/abc/original.mp4', poster: '' }] }] },
  });
  // Library paths do not match `HOSTED`, so a second pass finds nothing to replace.
  expect(rewriteStorePresetMediaRefs(first.preset, installed).rewritten).toBe(0);
  expect(() => rewriteStorePresetMediaRefs(hosted, new Map())).toThrow('no installed library item');
});

it('counts addresses that no package covers', () => {
  expect(countUncoveredMediaRefs(hosted, new Set(['abc']))).toBe(0);
  // Two addresses in the layout node and the added one make 3. The `data:` poster is not a web
  // address.
  expect(countUncoveredMediaRefs([hosted, { src: 'http://other.test/a.png' }], new Set())).toBe(3);
});

it('finds the library items of a design, and those that carry an edit', () => {
  const adjust = { brightness: 1 };
  const preset = {
    canvas: {
      background: { videoSrc: 'media://media-library/x/original.mp4', poster: 'media-library/x/thumb4.webp' },
    },
    nodes: [
      { type: 'group', children: [{ type: 'image', src: 'media-library/e1/original.jpg', adjust }] },
      { type: 'shape', src: 'media-library/e2/original.jpg', adjust },
    ],
  };

  // `x` stands in both the video and its poster, but is listed once.
  expect(presetLibraryMediaIds(preset)).toEqual(['x', 'e1', 'e2']);
  // `e2` is left out because a shape is neither image nor video.
  expect(presetAdjustedMediaRefs(preset)).toEqual([{ kind: 'image', editedId: 'e1', adjust, poster: null }]);
});
