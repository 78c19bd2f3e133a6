import type { CanvasSize } from '@shared/presets/canvas';
import type { MediaFit } from '@shared/presets/node';
import { isFetchable } from '@/utils/connections';
import type { DecodeReply, DecodeRequest } from './decodeProtocol';
// Inline, so that the first photo of a service does not wait for a script to be fetched.
import DecodeWorker from './decodeWorker?worker&inline';

const awaited = new Map<number, PromiseWithResolvers<ImageBitmap>>();
let worker: Worker | undefined;
let nextId = 0;

function startWorker(): Worker {
  const started = new DecodeWorker();

  started.addEventListener('message', ({ data }: MessageEvent<DecodeReply>) => {
    if ('bitmap' in data) awaited.get(data.id)?.resolve(data.bitmap);
    else awaited.get(data.id)?.reject(new Error(data.error));
  });
  started.addEventListener('error', () => {
    started.terminate();
    worker = undefined;
    for (const { reject } of awaited.values()) reject(new Error('decode-worker-failed'));
  });
  return started;
}

/**
 * A picture no larger than it is shown. Made from an image element, a bitmap would be decoded and scaled on
 * the one thread that draws every screen, so a worker does both.
 */
export async function decodePicture(src: string, shown: CanvasSize, fit: MediaFit): Promise<ImageBitmap> {
  if (!isFetchable(src)) throw new Error('picture-not-ours');

  const response = await fetch(src);
  if (!response.ok) throw new Error(`picture-unreadable:${response.status}`);

  const request: DecodeRequest = { id: nextId++, picture: await response.blob(), shown, fit };
  const reply = Promise.withResolvers<ImageBitmap>();
  worker ??= startWorker();
  worker.postMessage(request);

  awaited.set(request.id, reply);
  return reply.promise.finally(() => awaited.delete(request.id));
}
