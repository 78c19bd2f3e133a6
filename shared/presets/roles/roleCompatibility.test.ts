/*
 * Pins which roles show on which layouts, including a livestream id judged as its main layout and
 * a verse box on a passage.
 */
import { expect, it } from 'vitest';
import { roleFitsLayout } from './roleCompatibility';

it.each([
  ['song-title', 'lyrics', true],
  ['song-copyright', 'lyrics-livestream', false],
  ['song-copyright', 'song-title', true],
  ['song-lyrics', 'song-title', false],
  ['verse', 'passage', true],
  ['verse', 'lyrics', false],
  ['plain-text', 'song-title', true],
])('a box for "%s" shows on "%s": %s', (role, layout, shows) => {
  expect(roleFitsLayout(role, layout)).toBe(shows);
});
