/*
 * Checks which file a photo is drawn from, first by asking pictureFileFor and then through the
 * media protocol handler. The pictures are really encoded and their sizes read back with sharp, so
 * the tests judge pixels and not only file names.
 */
import { readdirSync, utimesSync } from 'node:fs';
import { basename, join } from 'node:path';
import { createMediaProtocolHandler } from '@backend/protocols/mediaProtocol';
import { tempFolder } from '@backend/testing/tempFolder';
import { writeFiles } from '@backend/testing/writeFiles';
import { webResponseOf } from '@shell/common/webResponse';
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { picture } from '../testing/pictures';
import { pictureFileFor } from './pictureCopies';

it('draws a large photo from a copy that fills the screen, and any other from its master', async () => {
  const root = tempFolder();
  writeFiles(root, {
    'tall/original.jpg': await picture(2400, 3200).jpeg().toBuffer(),
    // As other clients of the cloud may store a phone's photo: lying on its side, with a note to turn it.
    'turned/original.jpg': await picture(3200, 2400).jpeg().withMetadata({ orientation: 6 }).toBuffer(),
    'hd/original.png': await picture(1920, 1080, '#00000080', 4).png().toBuffer(),
    'broken/original.jpg': 'text',
    'hd/thumb4.png': await picture(1920, 1080).png().toBuffer(),
  });

  const drawn = async (file: string, width: 960 | 1920) => {
    const path = await pictureFileFor(join(root, file), width);
    const size = await sharp(path)
      .metadata()
      .catch(() => null);
    return [basename(path), size?.width, size?.height, size?.hasAlpha];
  };

  // The larger of 1920/2400 = 0.8 and 1080/3200 = 0.34 decides. 0.8 is just not above the limit,
  // so a copy is made, and its height is 3200 × 0.8 = 2560.
  expect(await drawn('tall/original.jpg', 1920)).toEqual(['copy1920.jpg', 1920, 2560, false]);
  expect(await drawn('tall/original.jpg', 960)).toEqual(['copy960.jpg', 960, 1280, false]);
  // The picture is turned upright before it is resized, so the 1920 applies to the side of 2400.
  expect(await drawn('turned/original.jpg', 1920)).toEqual(['copy1920.jpg', 1920, 2560, false]);
  // At 1920 the scale would be 1, so the master serves; at 960 it is 0.5, and the copy stays a PNG
  // to keep its transparency.
  expect(await drawn('hd/original.png', 1920)).toEqual(['original.png', 1920, 1080, true]);
  expect(await drawn('hd/original.png', 960)).toEqual(['copy960.png', 960, 540, true]);
  expect(await drawn('broken/original.jpg', 960)).toEqual(['original.jpg', undefined, undefined, undefined]);
  // Wide enough for a copy, but its name is not that of a master, so it is answered as it is.
  expect(await drawn('hd/thumb4.png', 960)).toEqual(['thumb4.png', 1920, 1080, false]);
  expect(readdirSync(join(root, 'hd'))).toEqual(['copy960.png', 'original.png', 'thumb4.png']);
});

it('answers an address with the size that it asks for, also after the master has been replaced', async () => {
  const root = tempFolder();
  const handler = createMediaProtocolHandler(root);
  const master = 'media-library/a/original.png';
  const shownWidth = async () => {
    const response = webResponseOf(await handler(new Request(`media://${master}?copy=960`)));
    return (await sharp(await response.arrayBuffer()).metadata()).width;
  };

  writeFiles(root, { [master]: await picture(3200, 1800).png().toBuffer() });
  expect(await shownWidth()).toBe(960);

  // 960/800 = 1.2 is above the limit, so the new master has to be served itself, although
  // copy960.png from the first request still lies beside it.
  writeFiles(root, { [master]: await picture(800, 450).png().toBuffer() });
  // A copy counts as current when it is no older than its master. Two quick writes could get
  // nearly the same time, so the master is dated a minute ahead.
  utimesSync(join(root, master), new Date(), new Date(Date.now() + 60_000));
  expect(await shownWidth()).toBe(800);
});
