/*
 * Checks how a layer becomes a preload entry: where its path and kind come from, when it counts as
 * background, and which layers give null.
 */
import { expect, test } from 'vitest';
import { toPreloadEntry } from './preloadEntry';

const CLIP = 'media-library/1/original.mp4';

test.each([
  [
    { type: 'VIDEO', src: `media://${CLIP}` },
    'song',
    { relPath: CLIP, url: `media://${CLIP}`, type: 'video', isBackground: true, muted: true },
  ],
  [
    { type: 'MEDIA', relPath: 'media/photo' },
    'TIMELINE',
    { type: 'image', isBackground: false, muted: false },
  ],
  [{ src: 'https://example.org/a.mp4' }, null, { url: 'https://example.org/a.mp4' }],
  [{ type: 'IMAGE', relPath: 'a.mov' }, null, null],
  [{ type: 'IMAGE', src: 'C:\\a.png' }, null, null],
  [{ type: 'TEXT' }, null, null],
])('%j in group %s', (item, groupId, expected) => {
  // A null expectation is compared as it is, and the others only on the fields they list.
  expect(toPreloadEntry(item, groupId, 1)).toEqual(expected && expect.objectContaining(expected));
});
