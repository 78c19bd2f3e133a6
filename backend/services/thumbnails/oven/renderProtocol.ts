import {
  type CaptureErrorCode,
  type ClipBytesPayload,
  isClipByteLengthInRange,
} from '@shared/thumbnails/capture';
import { withTimeout } from '@shared/utils/withTimeout';
import { z } from 'zod';
import { ovenLog } from './ovenLog';
import { watchProcessor } from './processorTime';

/** How often a time limit may start again on a busy computer. */
const MAX_LIMITS = 6;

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

/**
 * The oven runs below everything else, so on a computer that is busy all the time a picture may take several
 * times its limit. It comes late rather than never.
 */
export async function withRenderTimeout<Value>(
  work: Promise<Value>,
  requestId: string,
  timeoutMs: number,
  watch = watchProcessor,
): Promise<Value> {
  const finished = work.then((value) => ({ value }));

  for (let limits = 1; ; limits += 1) {
    const wasBusy = watch();
    const outcome = await withTimeout(finished, timeoutMs, { fallback: null });
    if (outcome) return outcome.value;

    if (limits === MAX_LIMITS || !wasBusy(timeoutMs))
      throw new Error(`Oven render timed out after ${limits * timeoutMs}ms (requestId=${requestId})`);
    ovenLog.debug('The computer is busy, giving the oven more time', { requestId, limits });
  }
}

/** The replies that are awaited, by request id. One that comes late or twice finds nobody and is dropped. */
export class RenderProtocol<Reply> {
  private readonly pending = new Map<string, PromiseWithResolvers<Reply>>();

  awaitReady(requestId: string, timeoutMs: number): Promise<Reply> {
    const reply = Promise.withResolvers<Reply>();
    this.pending.set(requestId, reply);

    return withRenderTimeout(reply.promise, requestId, timeoutMs).finally(() =>
      this.pending.delete(requestId),
    );
  }

  resolve(requestId: string, reply: Reply): void {
    this.pending.get(requestId)?.resolve(reply);
  }

  /** Answers whether anybody was waiting. */
  reject(requestId: string, error: unknown): boolean {
    this.pending.get(requestId)?.reject(error);
    return this.pending.delete(requestId);
  }
}

const clipReply = z.object({
  bytes: z.instanceof(Uint8Array),
  width: z.number(),
  height: z.number(),
  durationMs: z.number(),
  fps: z.number(),
});

/** The clip that a page has sent, or the failure of the request that it answers. */
export function extractClipBytesPayload(
  requestId: string,
  reply: unknown,
): ClipBytesPayload | OvenCaptureError {
  const length = clipReply.pick({ bytes: true }).safeParse(reply).data?.bytes.length;
  if (length !== undefined && !isClipByteLengthInRange(length)) {
    ovenLog.warn('clip-complete bytes out of range, rejecting the pending request', { requestId, length });
    return new OvenCaptureError('Clip bytes out of range', 'clip-bytes-out-of-range');
  }

  const { data: clip } = clipReply.safeParse(reply);
  if (clip) return clip;

  ovenLog.warn('clip-complete malformed payload, rejecting the pending request', { requestId });
  return new OvenCaptureError('Malformed clip-complete payload');
}
