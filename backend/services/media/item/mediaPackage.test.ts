/*
 * Checks how an item's manifest is read, patched and combined with the files beside it. Items are
 * real folders in a test library, so the tests can also see what is left on disk.
 */
import { mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { writeFiles } from '@backend/testing/writeFiles';
import { placeholderVideoInfo } from '@shared/media/manifest';
import { expect, it } from 'vitest';
import { testLibrary } from '../testing/testLibrary';
import { readMediaItemInfo } from './mediaItemInfo';
import {
  readManifest,
  setDisplay,
  setName,
  setNormalizeState,
  setPart,
  updateVideoInfo,
} from './mediaPackage';

it('tells a missing, an invalid and an unreadable manifest apart', async () => {
  const { root } = testLibrary();
  writeFiles(root, { 'text/item.json': '{', 'shape/item.json': '{}' });
  // A folder in the manifest's place exists but cannot be read as a file, which gives 'io' and not
  // 'missing-manifest'.
  mkdirSync(join(root, 'folder/item.json'), { recursive: true });

  const codes = ['absent', 'text', 'shape', 'folder'].map((id) =>
    readManifest(join(root, id)).catch(({ code }) => code),
  );

  expect(await Promise.all(codes)).toEqual([
    'missing-manifest',
    'invalid-manifest',
    'invalid-manifest',
    'io',
  ]);
});

it('keeps every one of several overlapping patches, also when one of them is refused', async () => {
  const { root, putItem } = testLibrary();
  const itemDir = join(root, 'a');
  // `normalize` is split off because `updateVideoInfo` is given the facts without it, and must
  // leave the state set by another patch alone.
  const { normalize, ...facts } = placeholderVideoInfo('pending');
  putItem('a', 'original.mp4', { video: { ...facts, canBeTransparent: true, normalize } });

  // All seven start before any is awaited, so a patch that wrote back an outdated manifest would
  // lose another's change.
  const outcomes = await Promise.allSettled([
    setDisplay(itemDir, { rotation: 90 }),
    setNormalizeState(itemDir, { state: 'failed', attempts: 2 }),
    setPart(itemDir, 'proxy720', { file: '../outside', bytes: 1, sha256: null }),
    updateVideoInfo(itemDir, { ...facts, width: 1920 }),
    setDisplay(itemDir, { aspectBehavior: 'cover' }),
    setName(itemDir, 'Clouds'),
    setPart(itemDir, 'master', null),
  ]);

  // The refused ones are the part whose path leads out of the folder and the removal of the
  // master.
  expect(outcomes.flatMap(({ status }, position) => (status === 'rejected' ? [position] : []))).toEqual([
    2, 6,
  ]);
  // `canBeTransparent` is absent: new video facts replace the old ones as a whole.
  expect(await readManifest(itemDir)).toEqual({
    schemaVersion: 1,
    name: 'Clouds',
    parts: { master: { file: 'original.mp4', bytes: 6, sha256: null } },
    display: { rotation: 90, aspectBehavior: 'cover' },
    video: { ...facts, width: 1920, normalize: { ...normalize, state: 'failed', attempts: 2 } },
  });
  // No temporary file stays behind.
  expect(readdirSync(itemDir)).toEqual(['item.json', 'original.mp4', 'thumb4.webp']);
});

it('reads a folder by its master, whatever state the manifest is in', async () => {
  const { root, putItem } = testLibrary();
  // `original.jpg` sorts first, but the recorded name ends in PNG, so `original.png` is taken. The
  // rotation of 45 is dropped without losing the valid 'fill' beside it.
  putItem('two', 'original.png', { name: 'Sunrise.PNG', display: { rotation: 45, aspectBehavior: 'fill' } });
  writeFiles(root, {
    'two/original.jpg': '',
    'bad/original.mp4': '',
    'bad/item.json': '{',
    'half/original.jpg.part': '',
  });

  const [two, bad, half] = await Promise.all(
    ['two', 'bad', 'half'].map((id) => readMediaItemInfo(join(root, id), id)),
  );

  expect([two?.originalFile, two?.rotation, two?.aspectBehavior]).toEqual([
    'original.png',
    undefined,
    'fill',
  ]);
  expect(bad).toMatchObject({ name: 'original.mp4', type: 'video', origin: 'user', manifest: null });
  expect(half).toBeNull();
});
