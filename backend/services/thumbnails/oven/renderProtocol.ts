import { type CaptureErrorCode, type ClipBytesPayload, MAX_CLIP_BYTES } from '@shared/thumbnails/capture';
import { withTimeout } from '@shared/utils/withTimeout';
import { z } from 'zod';

/** The code lets a caller tell a preset with nothing to animate from a machine that cannot encode. */
export class OvenCaptureError extends Error {
  override name = 'OvenCaptureError';

  constructor(
    message: string,
    readonly code?: CaptureErrorCode,
  ) {
    super(message);
  }
}

/** The replies that are awaited, by request id. One that comes late or twice finds nobody and is dropped. */
export class RenderProtocol {
  private readonly pending = new Map<string, PromiseWithResolvers<unknown>>();

  awaitReply(requestId: string, timeoutMs: number): Promise<unknown> {
    const reply = Promise.withResolvers<unknown>();
    this.pending.set(requestId, reply);

    const message = `Oven render timed out after ${timeoutMs}ms (requestId=${requestId})`;
    return withTimeout(reply.promise, timeoutMs, { message }).finally(() => this.pending.delete(requestId));
  }

  resolve(requestId: string, reply?: unknown): void {
    this.pending.get(requestId)?.resolve(reply);
  }

  reject(requestId: string, error: unknown): void {
    this.pending.get(requestId)?.reject(error);
  }
}

const clipReply = z.object({
  bytes: z.instanceof(Uint8Array),
  width: z.number(),
  height: z.number(),
  durationMs: z.number(),
  fps: z.number(),
});

export function readClipReply(reply: unknown): ClipBytesPayload {
  const { data: clip } = clipReply.safeParse(reply);
  if (!clip) throw new OvenCaptureError('Malformed clip-complete payload');

  if (clip.bytes.length === 0 || clip.bytes.length > MAX_CLIP_BYTES) {
    throw new OvenCaptureError('Clip bytes out of range', 'clip-bytes-out-of-range');
  }
  return clip;
}
