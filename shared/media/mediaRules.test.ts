/*
 * Pins the small rules that media handling shares: how names, paths and MIME types are read, who
 * may see or upload an item, which manifests are accepted, and how leading bytes reveal a file's
 * kind. Most cases are tables of input and expected answer, run against pure functions without
 * touching a disk.
 */
import { describe, expect, it } from 'vitest';
import { extForMediaMime, isPackagePath, mimeForMediaExt } from './extensions';
import { isMediaItemManifest, placeholderVideoInfo, readDerivedFrom } from './manifest';
import { sniffMediaKind } from './mediaByteSniff';
import { mediaIdFromLibraryRelPath } from './mediaIdFromLibraryRelPath';
import { isHiddenFromChurch, isUploadableMedia } from './mediaOrigin';
import { readVideoAlpha, withVideoAlpha } from './videoAlphaFlag';

/**
 * Enough for a reference on an item, but not for a manifest, whose block also requires `adjust`.
 */
const derivedFrom = { mediaId: 'a', recipe: 'b' };

describe('names and paths', () => {
  it('maps extensions and MIME types both ways', () => {
    expect(['.JPG', 'm4v', 'ovv'].map(mimeForMediaExt)).toEqual([
      'image/jpeg',
      'video/mp4',
      'application/octet-stream',
    ]);
    // Parameters after the semicolon and letter case are ignored. Several extensions share a type,
    // and the first one listed wins: `mp4` before `m4v`, `jpg` before `jpeg`.
    expect(['Video/MP4; codecs=avc1', 'image/jpeg', '', undefined].map(extForMediaMime)).toEqual([
      'mp4',
      'jpg',
      undefined,
      undefined,
    ]);
    // Only the last extension of the last path segment counts, and a bare `ovv` without a dot has
    // none.
    expect(['a.OVV', 'ovv', 'a.ovv.mp4', 'a.ovv/b'].map(isPackagePath)).toEqual([true, false, false, false]);
  });

  it.each([
    ['media://media-library/abc/thumb4.webp', 'abc'],
    ['media-library/abc/original.mp4', 'abc'],
    ['media-library/abc', undefined],
    ['/media-library/abc/original.mp4', undefined],
  ])('finds the item of %s', (relPath, id) => {
    expect(mediaIdFromLibraryRelPath(relPath)).toBe(id);
  });
});

describe('origin policy', () => {
  // A derived photo can be uploaded at once, but a derived video only when its state is 'done';
  // 'failed' still counts as pending. Being hidden doesn't depend on that state.
  it.each([
    [{ type: 'photo' }, true, false],
    [{ type: 'photo', origin: 'sample' }, false, false],
    [{ type: 'photo', origin: 'store' }, false, true],
    [{ type: 'photo', derivedFrom }, true, true],
    [{ type: 'photo', derivedFrom: { ...derivedFrom, localOnly: true as const } }, false, true],
    [{ type: 'video', derivedFrom, normalizeState: 'failed' }, false, true],
    [{ type: 'video', derivedFrom, normalizeState: 'done' }, true, true],
  ])('%j: uploadable %s, hidden %s', (item: Parameters<typeof isUploadableMedia>[0], uploadable, hidden) => {
    expect([isUploadableMedia(item), isHiddenFromChurch(item)]).toEqual([uploadable, hidden]);
  });
});

describe('the manifest', () => {
  const master = { file: 'original.mp4', bytes: 0, sha256: null };
  const manifest = { schemaVersion: 1 as const, name: '', parts: { master } };

  // Each patch replaces whole top-level fields of a valid manifest. A rotation of 45 passes
  // because display values are checked on reading, while a part's file must be a bare name, since
  // it is joined to a folder.
  it.each([
    [{ video: placeholderVideoInfo('pending') }, true],
    [{ display: { rotation: 45 }, derivedFrom: 'nonsense' }, true],
    [{ schemaVersion: 2 }, false],
    [{ parts: {} }, false],
    [{ parts: { master, proxy720: { ...master, file: '../../library.db' } } }, false],
    [{ video: { ...placeholderVideoInfo('pending'), fps: Number.NaN } }, false],
  ])('with %j is valid: %s', (patch, valid) => {
    expect(isMediaItemManifest({ ...manifest, ...patch })).toBe(valid);
  });

  it('gives no edited-copy block when it is malformed', () => {
    // `adjust` is absent here, so the block is refused as a whole.
    expect(readDerivedFrom({ ...manifest, derivedFrom })).toBeUndefined();
    expect(readDerivedFrom({ ...manifest, derivedFrom: { ...derivedFrom, adjust: {} } })).toMatchObject(
      derivedFrom,
    );
  });

  it('reads the older transparency key and never writes it', () => {
    expect(readVideoAlpha({ canBeTransparent: true })).toBe(true);
    expect(withVideoAlpha({ fps: 30, canBeTransparent: true }, true)).toEqual({ fps: 30, alpha: true });
    expect(withVideoAlpha({ fps: 30, alpha: true }, false)).toEqual({ fps: 30 });
  });
});

// RIFF also begins other formats, so `WEBP` must follow at byte 8. Likewise `ftyp` counts only at
// byte 4. Empty input matches no signature, because reading past the end gives undefined.
it.each([
  ['\xff\xd8\xff\xe0', {}, 'photo'],
  ['RIFF....WEBP', {}, 'photo'],
  ['RIFF....AVI ', {}, null],
  ['....ftypisom', {}, 'video'],
  ['\x1a\x45\xdf\xa3', {}, null],
  ['\x1a\x45\xdf\xa3', { allowWebm: true }, 'video'],
  ['', {}, null],
])('sniffs %j with %j as %s', (head, options, kind) => {
  // Each character stands for one byte, which holds as long as its code is below 256.
  expect(
    sniffMediaKind(
      Uint8Array.from(head, (character) => character.charCodeAt(0)),
      options,
    ),
  ).toBe(kind);
});
