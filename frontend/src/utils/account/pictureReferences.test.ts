/*
 * Checks which stored values are accepted as an avatar or a logo, and which fields survive.
 */
import { expect, it } from 'vitest';
import { parseAvatar, parseLogo } from './pictureReferences';

const URL = 'https://pictures.example/a.png';

it('takes a picture only from a secure address and with its digest', () => {
  const stored = { url: URL, thumbUrl: `${URL}?small`, sha256: 'abc', width: 4 };

  expect(parseAvatar(stored)).toEqual({ url: URL, thumbUrl: `${URL}?small`, sha256: 'abc' });
  // An unfit thumbnail costs only the thumbnail, not the picture.
  expect(parseAvatar({ ...stored, thumbUrl: 'http://x' })).toEqual({ url: URL, sha256: 'abc' });
  expect(parseLogo(stored)).toEqual({ url: URL, thumbUrl: `${URL}?small` });

  // The last value lacks a digest, which rules out a logo too, though `parseLogo` never returns
  // one.
  for (const unfit of [null, 'x', { ...stored, url: 'http://x' }, { ...stored, sha256: '' }, { url: URL }]) {
    expect(parseAvatar(unfit)).toBeNull();
    expect(parseLogo(unfit)).toBeNull();
  }
});
