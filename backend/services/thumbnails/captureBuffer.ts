import type { BufferRequest, ImageMimeType } from '@shared/bridge/thumbnails';
import { canvasSizeOf } from '@shared/presets/canvas';
import { encodePicture } from './encodePicture';
import type { OvenWindow } from './oven/OvenWindow';

/** Draws a document on its own canvas and answers it at the size asked for. Nothing is written to disk. */
export async function captureAndEncode(
  oven: Pick<OvenWindow, 'capture'>,
  { presetData, content, format = 'jpeg', ...encoding }: BufferRequest,
): Promise<{ bytes: Uint8Array; mimeType: ImageMimeType }> {
  const { width, height } = canvasSizeOf(presetData);
  const { png } = await oven.capture({ presetId: '<buffer-mode>', presetData, content, width, height });
  return { bytes: await encodePicture(png, { ...encoding, format }), mimeType: `image/${format}` };
}
