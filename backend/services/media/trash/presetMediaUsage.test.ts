/*
 * Runs the two preset queries against real files in a temporary-style test library: which presets
 * use given media, and which named media is gone. Each test writes its presets through setUp,
 * which also adds a damaged one, so both queries must get past it. The write function it hands
 * back lets a test change a preset between two scans.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { writeFiles } from '@backend/testing/writeFiles';
import { expect, it } from 'vitest';
import { testLibrary } from '../testing/testLibrary';
import { findMissingMedia, findPresetsUsingMedia } from './presetMediaUsage';

const PHOTO = 'media-library/a/original.jpg';

function setUp(presets: Record<string, unknown>) {
  const library = testLibrary();
  const presetsDir = join(library.userData, 'presets');
  const write = (id: string, preset: unknown) =>
    writeFiles(presetsDir, { [`${id}.json`]: JSON.stringify(preset) });

  for (const [id, preset] of Object.entries(presets)) write(id, preset);
  writeFiles(presetsDir, { 'damaged.json': '{' });

  return { ...library, presetsDir, write };
}

it('finds media wherever and however a design names it, and follows changes to the designs', async () => {
  const { presetsDir, write } = setUp({
    background: { canvas: { background: { src: `media://${PHOTO}` } } },
    bare: { nodes: [{ src: PHOTO }, { src: PHOTO }] },
    layout: { layouts: [{ nodes: [{ src: 'media://media-library\\a\\original.jpg' }] }] },
    reencoded: { nodes: [{ videoSrc: 'media-library/v/original.mov' }] },
  });

  // The './' stays in the result's key although it is stripped for matching. The .mp4 finds the
  // preset that names the .mov because both lie in item v. The empty string and the 7 get no key
  // at all.
  expect(
    await findPresetsUsingMedia(presetsDir, [
      `./${PHOTO}`,
      'media-library/v/original.mp4',
      'other.png',
      '',
      7,
    ]),
  ).toEqual({
    [`./${PHOTO}`]: ['background', 'bare', 'layout'],
    'media-library/v/original.mp4': ['reencoded'],
    'other.png': [],
  });

  // The shorter text changes the file's size, and with it the stamp, so the cached references of
  // this preset are not reused.
  write('bare', { nodes: [] });
  rmSync(join(presetsDir, 'layout.json'));
  expect(await findPresetsUsingMedia(presetsDir, [PHOTO])).toEqual({ [PHOTO]: ['background'] });
});

it('reports what an output could not show, but not a lost poster or a web address', async () => {
  const { presetsDir, userData, putItem } = setUp({
    trashed: { nodes: [{ src: PHOTO }] },
    fine: {
      nodes: [
        { src: 'media-library/b/original.jpg', poster: 'media-library/c/thumb4.webp' },
        { src: 'https://a.test/a.png' },
      ],
    },
  });
  // Item a exists only in the trash, so its library path counts as missing. Item c exists nowhere,
  // but only a poster names it.
  putItem('.recently-deleted/a');
  putItem('b');

  expect(
    await findMissingMedia(presetsDir, userData, [
      'media-library\\z\\original.png',
      'media-library/b/original.jpg',
    ]),
  ).toEqual({
    missing: { trashed: [PHOTO] },
    missingFiles: ['media-library/z/original.png'],
  });
});
