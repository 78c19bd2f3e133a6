/*
 * Checks which extension and local id `toMediaManifestItem` draws from a cloud row, including rows
 * with path parts in them.
 */
import { expect, it } from 'vitest';
import { toMediaManifestItem } from './CloudMedia';

const SHA = 'ab'.repeat(32);

/**
 * `media` is spread last, so a test's fields replace the defaults.
 */
const rowOf = (media: Record<string, unknown>, title = 'Lilies.jpg') => ({
  itemId: 'i',
  kind: 'media',
  title,
  contentHash: SHA,
  byteSize: 1,
  deletedAt: null,
  media: { mime: 'image/jpeg', kind: 'image', hasThumb: false, hasProxy: false, ...media },
});

// A known type wins over the title, the title's ending comes next in lower case, and `bin` is the
// last resort.
it.each([
  ['image/jpeg', 'Lilies.png', 'jpg'],
  ['video/quicktime; codecs=x', 'Clip', 'mov'],
  ['text/../../x', 'Clip.MKV', 'mkv'],
  ['image/../../../x', '../../etc/passwd', 'bin'],
  ['', 'evil.jpg/../../x.sh', 'bin'],
])('takes a file of type "%s" called "%s" for .%s', (mime, title, ext) => {
  expect(toMediaManifestItem(rowOf({ mime }, title))?.ext).toBe(ext);
});

it('takes the folder of a file from nothing but a proper id', () => {
  const recipe = '0123456789abcdef';

  expect(toMediaManifestItem(rowOf({ localId: '../../x' }))).toBeNull();
  expect(toMediaManifestItem(rowOf({ localId: recipe }))?.localId).toBe(recipe);
  expect(toMediaManifestItem(rowOf({ derivedFrom: { mediaId: recipe, recipe } }))?.localId).toBe(recipe);
  // Without an id, the first 16 characters of the hash serve: `abababababababab`.
  expect(toMediaManifestItem(rowOf({}))?.localId).toBe(SHA.slice(0, 16));
});
