/*
 * Runs `normalizeImage` on real files made in memory and written to a temporary folder. The cases
 * go from bytes that are kept, through re-encodes, to refusals, and end with the macOS converter
 * and JPEGs that lack their end. The converter is replaced by a host object, so no outside program
 * starts. What comes out is judged by its bytes or by the metadata that sharp reads back.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { crc32 } from 'node:zlib';
import { tempFolder } from '@backend/testing/tempFolder';
import {
  PICTURE_DECODE_FAILED_MESSAGE,
  WINDOWS_PHOTO_TYPE_UNSUPPORTED_MESSAGE,
} from '@shared/media/importMessages';
import sharp from 'sharp';
import { describe, expect, it, vi } from 'vitest';
import { phonePhoto, picture } from '../testing/pictures';
import type { ConverterHost } from './imageDecode';
import { decideImageAction, MAX_KEEP_BYTES } from './imageNormalizeRule';
import { normalizeImage } from './normalizeImage';

/**
 * The 8 signature bytes and the whole IHDR chunk: 4 for its length, 4 for its type, 13 of data and
 * 4 of checksum.
 */
const PNG_HEADER_END = 33;
const seeThrough = { r: 0, g: 0, b: 0, alpha: 0.5 };

/**
 * The default host is not a Mac, so a case must pass its own host to reach the converter.
 */
function normalize(
  bytes: Buffer | string,
  ext: string,
  host: ConverterHost = { platform: 'win32', run: vi.fn() },
) {
  const path = join(tempFolder(), `chosen.${ext}`);
  writeFileSync(path, bytes);
  return normalizeImage(path, ext, host);
}

function pngChunk(type: string, ...numbers: number[]): Buffer {
  // Four bytes, big-endian: 2 becomes 00 00 00 02.
  const word = (value: number) => Buffer.from(value.toString(16).padStart(8, '0'), 'hex');
  const body = Buffer.concat([Buffer.from(type), ...numbers.map(word)]);

  // The length counts the data alone, hence the 4 type bytes are taken off, while the checksum
  // covers type and data. For acTL with 2 and 0 the body is 12 bytes and the length 8.
  return Buffer.concat([word(body.length - 4), body, word(crc32(body))]);
}

async function animation(width: number, format: 'gif' | 'webp'): Promise<Buffer> {
  const frames = await Promise.all(
    ['red', 'blue'].map((colour) => picture(width, 8, colour).png().toBuffer()),
  );
  return sharp(frames, { join: { animated: true } })
    .toFormat(format)
    .toBuffer();
}

/**
 * Noise compresses badly, so the encoded file is far longer than the 5000 bytes at which the
 * truncation cases cut it.
 */
function noise() {
  return sharp({
    create: {
      width: 200,
      height: 200,
      channels: 3,
      background: 'grey',
      noise: { type: 'gaussian', mean: 128, sigma: 40 },
    },
  });
}

describe('what goes in unchanged', () => {
  it.each([
    ['a plain PNG', 'png', () => picture().png().toBuffer()],
    ['a small animation', 'gif', () => animation(16, 'gif')],
    [
      'an animated PNG over the size cap',
      'png',
      async () => {
        // At 4000 pixels wide, a still PNG would be re-encoded. The acTL chunk announces 2 frames
        // and must stand before the image data, because `isAnimatedPng` stops looking at the first
        // IDAT.
        const still = await picture(4000, 8).png().toBuffer();
        return Buffer.concat([
          still.subarray(0, PNG_HEADER_END),
          pngChunk('acTL', 2, 0),
          still.subarray(PNG_HEADER_END),
        ]);
      },
    ],
  ])('%s', async (_, ext, make) => {
    const bytes = await make();
    expect(await normalize(bytes, ext)).toEqual({ buffer: bytes, ext });
  });

  it('an upright JPEG loses its EXIF block and nothing else, whatever it is called', async () => {
    const bytes = await phonePhoto(1);
    // The wrong extension does no harm: the bytes decode as a JPEG before the extension is looked
    // at, and the result is named after the format found.
    const { buffer, ext } = await normalize(bytes, 'bmp');
    const [before, after] = await Promise.all([sharp(bytes).metadata(), sharp(buffer).metadata()]);

    expect([ext, after.exif, after.icc]).toEqual(['jpg', undefined, before.icc]);
    // The 4 bytes are the segment's marker and its length field, which go together with the EXIF
    // data.
    expect(bytes.length - buffer.length).toBe((before.exif?.length ?? 0) + 4);
  });

  it('up to exactly the caps', () => {
    const facts = {
      format: 'jpeg',
      width: 3840,
      height: 9,
      isCmyk: false,
      is16Bit: false,
      isAnimated: false,
      byteLength: MAX_KEEP_BYTES,
    };

    // One pixel or one byte over a cap is enough to force a re-encode.
    expect(
      [facts, { ...facts, width: 3841 }, { ...facts, byteLength: MAX_KEEP_BYTES + 1 }].map(decideImageAction),
    ).toEqual(['keep', 'static', 'static']);
  });
});

// Each row gives the source, its extension, the extension expected and the metadata that must
// match. The 7680 by 16 PNG is halved to 3840 by 8. Chroma subsampling shows which JPEG options
// were used: 4:2:0 for a lossy source extension, 4:4:4 for a lossless one.
it.each([
  ['a turned JPEG', 'jpg', () => phonePhoto(6), 'jpg', { width: 32, height: 64, chromaSubsampling: '4:2:0' }],
  ['a CMYK JPEG', 'jpg', () => picture().toColourspace('cmyk').jpeg().toBuffer(), 'jpg', { space: 'srgb' }],
  ['a wide PNG', 'png', () => picture(7680, 16).png().toBuffer(), 'jpg', { width: 3840, height: 8 }],
  [
    'an opaque 16-bit PNG',
    'png',
    () => picture(8, 8, 'red', 4).toColourspace('rgb16').png().toBuffer(),
    'jpg',
    { chromaSubsampling: '4:4:4' },
  ],
  [
    'a transparent WebP',
    'webp',
    () => picture(8, 8, seeThrough, 4).webp().toBuffer(),
    'png',
    { hasAlpha: true },
  ],
  [
    'a transparent grey PNG',
    'png',
    () => picture(8, 8, seeThrough, 4).toColourspace('grey16').png().toBuffer(),
    'png',
    { hasAlpha: true, depth: 'uchar' },
  ],
  ['a TIFF', 'tif', () => picture().tiff().toBuffer(), 'jpg', { width: 64 }],
  ['a wide animated GIF', 'gif', () => animation(7680, 'gif'), 'gif', { width: 3840, pages: 2 }],
  ['a wide animated WebP', 'webp', () => animation(7680, 'webp'), 'webp', { width: 3840, pages: 2 }],
])('re-encodes %s', async (_, ext, make, expectedExt, expected) => {
  const result = await normalize(await make(), ext);
  const metadata = await sharp(result.buffer).metadata();

  expect([result.ext, metadata.exif]).toEqual([expectedExt, undefined]);
  expect(metadata).toMatchObject(expected);
});

// Neither png nor jpg is an extension that the converter takes, so each case ends at the general
// decode error. The SVG is one that the library could draw, but its format is not among the photo
// formats.
it.each([
  ['an empty file', 'png', async () => ''],
  [
    'a document under a picture name',
    'png',
    async () => '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>',
  ],
  ['a truncated PNG', 'png', async () => (await noise().png().toBuffer()).subarray(0, 5000)],
  ['a truncated JPEG', 'jpg', async () => (await noise().jpeg().toBuffer()).subarray(0, 5000)],
  [
    'a picture of ten gigapixels',
    'png',
    async () => {
      // Width and height are overwritten in the header, 100,000 each. The checksum over the
      // chunk's type and data is then renewed, so that the size is what the case tests and not a
      // damaged header.
      const png = await picture().png().toBuffer();
      png.writeUInt32BE(100_000, 16);
      png.writeUInt32BE(100_000, 20);
      png.writeUInt32BE(crc32(png.subarray(12, 29)), 29);
      return png;
    },
  ],
])('refuses %s', async (_, ext, make) => {
  await expect(normalize(await make(), ext)).rejects.toThrow(PICTURE_DECODE_FAILED_MESSAGE);
});

describe('a type that only macOS decodes', () => {
  it('is refused elsewhere, before any process starts', async () => {
    const host = { platform: 'win32', run: vi.fn() };

    // These bytes are no picture, so the decoder goes on to the extension, and the platform is
    // checked before the converter is called.
    await expect(normalize('BM....', 'bmp', host)).rejects.toThrow(WINDOWS_PHOTO_TYPE_UNSUPPORTED_MESSAGE);
    expect(host.run).not.toHaveBeenCalled();
  });

  it('is converted there, and never passed on as the converter’s PNG', async () => {
    // The converter's last argument is the path after `--out`, from which the decoder reads the
    // PNG back.
    const convert: ConverterHost['run'] = (_, args) =>
      picture()
        .png()
        .toFile(args.at(-1) ?? '');
    const fail = () => Promise.reject(new Error('exit 1'));

    // By the rule alone this small PNG would be kept. A converted source goes to the static
    // encoder regardless, which makes a JPEG of an opaque picture.
    expect((await normalize('heic', 'heic', { platform: 'darwin', run: convert })).ext).toBe('jpg');
    await expect(normalize('heic', 'heic', { platform: 'darwin', run: fail })).rejects.toThrow(
      PICTURE_DECODE_FAILED_MESSAGE,
    );
  });
});

it('takes a JPEG that lacks only its end mark, and none that lacks some of its picture', async () => {
  const whole = await noise().jpeg().toBuffer();

  // Some noise ends just so that the decoder never looks for the mark.
  const picture = whole.subarray(0, -2);
  // Cutting 2 bytes removes just the end mark. Only the start of the result is compared, since the
  // decoder may have appended the mark again.
  const kept = await normalize(picture, 'jfif');
  expect(kept.buffer.subarray(0, picture.length).equals(picture)).toBe(true);
  // With 40 bytes gone, 38 of them belong to the picture, and adding an end mark cannot make up
  // for those.
  await expect(normalize(whole.subarray(0, -40), 'jpe')).rejects.toThrow(PICTURE_DECODE_FAILED_MESSAGE);
});
