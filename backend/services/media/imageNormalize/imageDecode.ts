import { execFile } from 'node:child_process';
import { mkdtemp, readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { removeFolderQuietly } from '@backend/utils/files/removeQuietly';
import { getImageLibrary } from '@backend/utils/imageLibrary';
import {
  PICTURE_DECODE_FAILED_MESSAGE,
  WINDOWS_PHOTO_TYPE_UNSUPPORTED_MESSAGE,
} from '@shared/media/importMessages';
import { errorCode } from '@shared/utils/errorName';
import type { ImageFacts } from './imageNormalizeRule';
import { isAnimatedPng } from './imageSegments';

/** Only the converter that comes with macOS decodes these. */
const MAC_ONLY_PHOTO_EXTENSIONS = ['bmp', 'psd', 'heic', 'heif'];

/** The library also draws vector files, which are documents rather than photos. */
const PHOTO_FORMATS = ['jpeg', 'png', 'gif', 'webp', 'tiff', 'heif'];

const JPEG_START = Buffer.from([0xff, 0xd8]);
const JPEG_END = Buffer.from([0xff, 0xd9]);

const CONVERTER_TIMEOUT_MS = 60_000;

class ImageNormalizeRefusedError extends Error {
  override readonly name = 'ImageNormalizeRefusedError';
}

class ImageDecodeFailedError extends Error {
  override readonly name = 'ImageDecodeFailedError';
}

export interface ConverterHost {
  platform: string;
  run(command: string, args: string[]): Promise<unknown>;
}

export const systemConverterHost: ConverterHost = {
  platform: process.platform,
  run: (command, args) => promisify(execFile)(command, args, { timeout: CONVERTER_TIMEOUT_MS }),
};

export interface DecodedImage {
  bytes: Buffer;
  facts: ImageFacts;
  /** The bytes are the converter's PNG, not the operator's file. */
  converted: boolean;
}

/** Null unless every pixel decodes: the header of a truncated file reads perfectly well. */
async function readFacts(bytes: Buffer, failOn: 'error' | 'warning' = 'error'): Promise<ImageFacts | null> {
  const sharp = await getImageLibrary();

  try {
    const image = sharp(bytes, { failOn });
    const { format, width, height, orientation, space, depth, pages = 1 } = await image.metadata();
    if (!PHOTO_FORMATS.includes(format)) return null;

    // Read small, a JPEG keeps quiet about its last missing bytes.
    const read = failOn === 'error' ? image.resize(8, 8, { fit: 'fill' }) : image;
    await read.raw().toBuffer();

    return {
      format,
      width,
      height,
      orientation,
      isCmyk: space === 'cmyk',
      is16Bit: depth === 'ushort',
      isAnimated: format === 'png' ? isAnimatedPng(bytes) : pages > 1,
      byteLength: bytes.length,
    };
  } catch {
    return null;
  }
}

async function convertToPng(srcPath: string, host: ConverterHost): Promise<Buffer | null> {
  const scratchDir = await mkdtemp(join(tmpdir(), 'ov-img-'));
  const pngPath = join(scratchDir, 'converted.png');

  try {
    await host.run('/usr/bin/sips', ['-s', 'format', 'png', resolve(srcPath), '--out', pngPath]);
    return await readFile(pngPath);
  } catch {
    return null;
  } finally {
    await removeFolderQuietly(scratchDir);
  }
}

/** Goes by the bytes first, whatever the extension says. Its failures carry a message for the operator. */
export async function decodeImageSource(
  srcPath: string,
  ext: string,
  host: ConverterHost,
): Promise<DecodedImage> {
  const bytes = await readFile(srcPath).catch((error: unknown) => {
    throw errorCode(error) === 'ERR_FS_FILE_TOO_LARGE'
      ? new ImageDecodeFailedError(PICTURE_DECODE_FAILED_MESSAGE)
      : error;
  });

  const facts = await readFacts(bytes);
  if (facts) return { bytes, facts, converted: false };

  if (bytes.subarray(0, 2).equals(JPEG_START)) {
    // Some cameras and websites leave out the end mark. A file that lacks any of its picture is still refused.
    const ended = Buffer.concat([bytes, JPEG_END]);
    const endedFacts = await readFacts(ended, 'warning');
    if (endedFacts) return { bytes: ended, facts: endedFacts, converted: false };
  }

  if (MAC_ONLY_PHOTO_EXTENSIONS.includes(ext)) {
    if (host.platform !== 'darwin')
      throw new ImageNormalizeRefusedError(WINDOWS_PHOTO_TYPE_UNSUPPORTED_MESSAGE);

    const png = await convertToPng(srcPath, host);
    const pngFacts = png && (await readFacts(png));
    if (png && pngFacts) return { bytes: png, facts: pngFacts, converted: true };
  }

  throw new ImageDecodeFailedError(PICTURE_DECODE_FAILED_MESSAGE);
}
