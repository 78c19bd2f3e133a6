import sharp, { type Color, type Sharp } from 'sharp';

/** A plain picture, still to be encoded. */
export function picture(width = 64, height = 32, background: Color = '#2255aa', channels: 3 | 4 = 3): Sharp {
  return sharp({ create: { width, height, channels, background } });
}

/** A phone photo: stored sideways when `orientation` is 6, and with the place where it was taken. */
export function phonePhoto(orientation: number): Promise<Buffer> {
  return picture()
    .withMetadata({ orientation })
    .withExifMerge({ IFD3: { GPSLatitudeRef: 'N', GPSLatitude: '51/1 30/1 3230/100' } })
    .jpeg()
    .toBuffer();
}
