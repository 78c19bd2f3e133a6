const JPEG = {
  startOfImage: 0xffd8,
  app1: 0xffe1,
  startOfScan: 0xffda,
  endOfImage: 0xffd9,
  tables: [0xffc4, 0xffc8, 0xffcc],
};
const PNG_SIGNATURE_BYTES = 8;

/**
 * Drops the EXIF block, with a phone's GPS position, and keeps every other byte.
 * Null when the markers are not as expected.
 */
export function stripJpegApp1(jpeg: Buffer): Buffer | null {
  if (jpeg.length < 2 || jpeg.readUInt16BE(0) !== JPEG.startOfImage) return null;

  const kept = [jpeg.subarray(0, 2)];

  for (let position = 2; position + 4 <= jpeg.length; ) {
    const marker = jpeg.readUInt16BE(position);
    const end = position + 2 + jpeg.readUInt16BE(position + 2);
    if (jpeg[position] !== 0xff || marker === JPEG.endOfImage || end > jpeg.length) return null;

    if (marker === JPEG.startOfScan) return Buffer.concat([...kept, jpeg.subarray(position)]);
    if (marker !== JPEG.app1) kept.push(jpeg.subarray(position, end));
    position = end;
  }

  return null;
}

/** From the header alone, so that the image library need not load. Null for what is neither a JPEG nor a PNG. */
export function readPictureSize(picture: Buffer): { width: number; height: number } | null {
  if (picture.length >= 24 && picture.toString('latin1', 12, 16) === 'IHDR')
    return { width: picture.readUInt32BE(16), height: picture.readUInt32BE(20) };
  if (picture.length < 2 || picture.readUInt16BE(0) !== JPEG.startOfImage) return null;

  for (let position = 2; position + 9 <= picture.length; position += 2 + picture.readUInt16BE(position + 2)) {
    const marker = picture.readUInt16BE(position);
    if (marker >= 0xffc0 && marker <= 0xffcf && !JPEG.tables.includes(marker))
      return { width: picture.readUInt16BE(position + 7), height: picture.readUInt16BE(position + 5) };
  }
  return null;
}

/** The image library reports no frames for a PNG, so the animation chunk is looked up here. */
export function isAnimatedPng(png: Buffer): boolean {
  // A chunk is its length, its type, its data and a checksum.
  for (
    let position = PNG_SIGNATURE_BYTES;
    position + 12 <= png.length;
    position += 12 + png.readUInt32BE(position)
  ) {
    const type = png.toString('latin1', position + 4, position + 8);
    if (type === 'acTL') return png.readUInt32BE(position + 8) > 1;
    if (type === 'IDAT') break;
  }

  return false;
}
