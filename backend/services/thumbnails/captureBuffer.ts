import type { BufferRequest, ImageMimeType } from '@shared/bridge/thumbnails';
import { canvasSizeOf } from '@shared/presets/canvas';
import { hasShapeOf } from '@shared/thumbnails/capture';
import { encodePicture } from './encodePicture';
import type { OvenWindow } from './oven/OvenWindow';

/** Draws a document on its own canvas and answers it at the size asked for. Nothing is written to disk. */
export async function captureBuffer(
  oven: Pick<OvenWindow, 'capture'>,
  { presetData, content, format = 'jpeg', ...encoding }: BufferRequest,
): Promise<{ bytes: Uint8Array; mimeType: ImageMimeType }> {
  const { width, height } = canvasSizeOf(presetData);
  if (!hasShapeOf({ width, height }, encoding))
    throw new Error('width and height must match the canvas shape');
  if (format === 'png' && encoding.quality !== undefined) throw new Error('quality applies to jpeg only');

  const { png } = await oven.capture({ presetId: '<buffer-mode>', presetData, content, width, height });
  return { bytes: await encodePicture(png, { ...encoding, format }), mimeType: `image/${format}` };
}
