/*
 * Checks which copy of a photo is asked for on different screens, and when the original address
 * stays as it is.
 */
import { expect, it } from 'vitest';
import { pictureForScreen } from './pictureForScreen';

const HD = { width: 1920, height: 1080 };
const PHOTO = 'media-library/a/original.jpg';

// The 4:3 screen needs a frame 768 × 16 / 9 ≈ 1365 wide, too much for the 960 copy. Half a photo
// on HD needs 1920 / 0.5 = 3840.
it.each([
  ['a projector', { source: PHOTO }, HD, '?copy=1920'],
  ['a small screen', { source: PHOTO }, { width: 960, height: 540 }, '?copy=960'],
  ['a 4:3 screen, which crops the sides', { source: PHOTO }, { width: 1024, height: 768 }, '?copy=1920'],
  ['a 4K screen', { source: PHOTO }, { width: 3840, height: 2160 }, ''],
  ['a zoomed photo', { source: PHOTO, crop: { x: 0, y: 0, width: 0.5, height: 0.5 } }, HD, ''],
  ['a photo on its side', { source: PHOTO, rotation: 90 }, HD, ''],
  ['an animation', { source: 'media-library/a/original.gif' }, HD, ''],
])('shows all that %s can show', (_name, shown, screen, query) => {
  expect(pictureForScreen(shown, screen)).toBe(`media://${shown.source}${query}`);
});
