/*
 * Runs the mutation service on real folders from `testLibrary`, with only the sync hooks mocked.
 * Cases seed files, call the public methods and read manifests or folder listings back, because a
 * refusal shows only as false, null or an empty object and not as a throw.
 */
import { existsSync, readdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { writeFiles } from '@backend/testing/writeFiles';
import { beforeEach, expect, it, vi } from 'vitest';
import { notifyMediaDisplayChanged } from '../sync/mediaSyncHooks';
import { readManifest } from './item/mediaPackage';
import { MediaItemMutationService } from './MediaItemMutationService';
import { testLibrary } from './testing/testLibrary';

vi.mock('../sync/mediaSyncHooks');

beforeEach(() => {
  vi.clearAllMocks();
});

function setUp() {
  const library = testLibrary();
  return { ...library, changes: new MediaItemMutationService(library) };
}

/**
 * `size` counts decoded bytes: the ASCII head is padded with spaces up to it.
 */
function dataUrl(size: number, head = 'RIFF....WEBP', type = 'webp'): string {
  return `data:image/${type};base64,${Buffer.from(head.padEnd(size)).toString('base64')}`;
}

it('gives an item without a manifest one, and writes only the valid settings', async () => {
  const { root, changes } = setUp();
  writeFiles(root, { 'a/original.jpg': 'master' });

  // 45 is no valid rotation, so nothing remains to write and the call is refused before a manifest
  // is made.
  expect(await changes.updateDisplaySettings('a', JSON.parse('{"rotation":45}'))).toBe(false);
  expect(
    await changes.updateDisplaySettings('a', JSON.parse('{"rotation":45,"aspectBehavior":"cover"}')),
  ).toBe(true);

  expect((await readManifest(join(root, 'a'))).display).toEqual({ aspectBehavior: 'cover' });
  expect(notifyMediaDisplayChanged).toHaveBeenCalledExactlyOnceWith('a', { onlyIfUnset: false });
});

it('reports only the fields of a cloud change that were written, and never echoes it', async () => {
  const { putItem, changes } = setUp();
  putItem('ours');
  putItem('store', 'original.jpg', { origin: 'store' });
  const patch = { rotation: 90 as const, name: 'Dawn' };

  expect(await changes.applyCloudMeta('ours', patch)).toEqual(patch);
  // A store item refuses the rotation yet takes the name, as the two are written separately.
  expect(await changes.applyCloudMeta('store', patch)).toEqual({ name: 'Dawn' });
  expect(await changes.applyCloudMeta('absent', patch)).toEqual({});
  expect(notifyMediaDisplayChanged).not.toHaveBeenCalled();
});

it('keeps a plausible poster frame in place of older thumbnails, and refuses the rest', async () => {
  const { root, changes } = setUp();
  writeFiles(root, { 'a/original.mp4': '', 'a/thumb3.webp': '' });

  // 99 bytes is one short of the size accepted below. 201 divides by 3, so its base64 has no
  // padding and the stray ` A` is the only thing wrong with the last payload.
  for (const bad of [
    dataUrl(99),
    dataUrl(1_000_001),
    dataUrl(200, 'GIF89a'),
    dataUrl(200, undefined, 'png'),
    `${dataUrl(201)} A`,
  ]) {
    expect(await changes.saveVideoThumb('a', bad)).toBeNull();
  }
  expect(await changes.saveVideoThumb('absent', dataUrl(100))).toBeNull();
  expect(await changes.saveVideoThumb('a', dataUrl(100))).toBe('media-library/a/thumb4.webp');

  expect(readdirSync(root, { recursive: true }).sort()).toEqual([
    'a',
    join('a', 'original.mp4'),
    join('a', 'thumb4.webp'),
  ]);
});

it('deletes an item folder and nothing else', async () => {
  const { root, userData, putItem, changes } = setUp();
  putItem('a');
  writeFiles(userData, { 'outside/file': '' });
  symlinkSync(join(userData, 'outside'), join(root, 'link'), 'junction');

  // The empty id and `.` would join to the library root itself, while `link` is a real entry in it
  // whose target lies outside.
  for (const id of ['', '.', '..', '../outside', 'link']) expect(await changes.deleteMedia(id)).toBe(false);
  // An item whose folder is already gone still counts as deleted, and its row is dropped all the
  // same.
  for (const id of ['a', 'removed-by-hand']) expect(await changes.deleteMedia(id)).toBe(true);

  expect(readdirSync(root)).toEqual(['link']);
  expect(existsSync(join(userData, 'outside/file'))).toBe(true);
});
