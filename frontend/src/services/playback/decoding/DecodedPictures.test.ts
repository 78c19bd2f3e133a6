/*
 * Runs `DecodedPictures` on a fake decoder, so that no picture is fetched. The number of decoder
 * calls tells whether an earlier decoding was reused, and a width of 0 tells that a bitmap has
 * been closed. Between them the tests cover reuse, the order of eviction and a new try after a
 * failure.
 */
import { describe, expect, it, vi } from 'vitest';
import { DecodedPictures } from './DecodedPictures';

const HD = { width: 1920, height: 1080 };

function setUp() {
  const decode = vi.fn(async (): Promise<ImageBitmap> => {
    // Closing empties the same object that was handed out, as a closed `ImageBitmap` reports 0 by
    // 0, so whoever still holds it can see the change.
    const bitmap = { ...HD, close: () => Object.assign(bitmap, { width: 0, height: 0 }) };
    return bitmap;
  });
  return { decode, pictures: new DecodedPictures(decode) };
}

describe('DecodedPictures', () => {
  // In the first row 1920.4 is still served by 1920, as the pixel of tolerance makes that 1921.
  it.each([
    ['the same size', 'cover', 'a', { width: 1920.4, height: 1080.2 }, 'cover', 1],
    ['a smaller, letterboxed one', 'cover', 'a', { width: 1280, height: 720 }, 'contain', 1],
    ['a larger screen', 'cover', 'a', { width: 3840, height: 2160 }, 'cover', 2],
    ['a filled screen after a letterboxed one', 'contain', 'a', HD, 'cover', 2],
    ['another picture', 'cover', 'b', HD, 'cover', 2],
  ] as const)('decodes again only when it must: %s', (_name, firstFit, src, shown, fit, decodings) => {
    const { decode, pictures } = setUp();

    void pictures.get('a', HD, firstFit);
    void pictures.get(src, shown, fit);

    expect(decode).toHaveBeenCalledTimes(decodings);
  });

  it('frees the longest unused, but only after whoever waited has drawn it', async () => {
    const { pictures } = setUp();
    const onAir = pictures.get('on air', HD, 'cover');
    const passed = pictures.get('passed', HD, 'cover');
    // Attached before the eviction, so it reads the width before the bitmap is closed.
    const drawnWidth = passed.then(({ width }) => width);

    // Asking for "on air" again in each round keeps it among the six latest, while "passed" drops
    // out as the seventh entry when `photo 4` comes in.
    for (let photo = 0; photo < 20; photo++) {
      void pictures.get('on air', HD, 'cover');
      void pictures.get(`photo ${photo}`, HD, 'cover');
    }

    expect(await drawnWidth).toBe(HD.width);
    expect([(await onAir).width, (await passed).width]).toEqual([HD.width, 0]);
  });

  it('tries a picture that failed again', async () => {
    const { decode, pictures } = setUp();
    decode.mockRejectedValueOnce(new Error('picture-unreadable:404'));

    await expect(pictures.get('a', HD, 'cover')).rejects.toThrow('404');
    await expect(pictures.get('a', HD, 'cover')).resolves.toMatchObject(HD);
  });
});
