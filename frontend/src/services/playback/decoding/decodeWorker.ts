/*
 * Decodes a picture away from the page's thread and shrinks it to the size it is shown at. A
 * request is answered under its own id, with the bitmap or with an error text, so the page is not
 * left waiting when decoding throws.
 */
import { rotatedFitSize } from '@shared/media/rotation';
import { errorMessage } from '@shared/utils/errorName';
import type { DecodeReply, DecodeRequest } from './decodeProtocol';

async function decodeToCover({ picture, shown, fit }: DecodeRequest): Promise<ImageBitmap> {
  const whole = await createImageBitmap(picture);
  const fitted = rotatedFitSize(whole, shown, fit === 'contain' ? fit : 'cover', 0);
  const scale = fitted.width / whole.width;
  // Pictures are never enlarged: 3840 wide fitted to 1920 gives 0.5 and is resized, while 1280
  // fitted to 1920 gives 1.5 and is returned whole.
  if (scale >= 1) return whole;

  return createImageBitmap(whole, {
    resizeWidth: Math.max(1, Math.round(whole.width * scale)),
    resizeHeight: Math.max(1, Math.round(whole.height * scale)),
    resizeQuality: 'high',
  }).finally(() => whole.close());
}

function post(reply: DecodeReply): void {
  // The bitmap is moved rather than copied, so it can't be used here afterwards.
  self.postMessage(reply, { transfer: 'bitmap' in reply ? [reply.bitmap] : [] });
}

self.addEventListener('message', async ({ data }: MessageEvent<DecodeRequest>) => {
  try {
    post({ id: data.id, bitmap: await decodeToCover(data) });
  } catch (error) {
    post({ id: data.id, error: errorMessage(error) });
  }
});
