import { fetchFromNetwork } from '@backend/services/cloud/apiClient';
import { createLogger } from '@backend/utils/logger';
import { errorName } from '@shared/utils/errorName';
import { withSyncActivity } from '../status/syncActivity';
import type { SyncResult } from './requests';
import type { SyncError } from './syncError';

const logger = createLogger('SyncTransport');

const LOG_WINDOW_MS = 60_000;
const SLICE_BYTES = 64 * 1024;

const IDLE_TIMEOUT_MS = 60_000;
/** Some hosts take all of the body at once, and only then send it. */
const SLOWEST_BYTES_PER_MS = 16;

interface MediaPart {
  /** Carries its own permission. */
  url: string;
  body: Uint8Array<ArrayBuffer>;
  contentType: string;
}

/** Sends one part to object storage, and answers the ETag by which it is named when the file is finished. */
export function putMediaPart(part: MediaPart): Promise<SyncResult<string>> {
  return withSyncActivity(async () => {
    const sent = await send(part).catch(errorName);
    const bytes = part.body.length;

    if (typeof sent === 'string') {
      logger.throttle('media-part-net', LOG_WINDOW_MS, 'warn', 'Media part upload failed to send', { bytes });
      // The error's own message may quote the address.
      return failed({
        kind: 'network',
        retryable: true,
        message: `part upload failed to send (${sent})`,
      });
    }

    const { ok, status, headers } = sent;
    if (!ok) {
      logger.throttle('media-part-http', LOG_WINDOW_MS, 'warn', 'Media part upload rejected', { status });
      return failed({
        kind: status >= 500 ? 'server_error' : 'protocol',
        status,
        retryable: status >= 500 || status === 429,
        message: `part upload failed with status ${status}`,
      });
    }

    const etag = headers.get('etag')?.replace(/^"|"$/g, '');
    if (etag) return { ok: true, data: etag };
    return failed({
      kind: 'invalid_response',
      status,
      retryable: false,
      message: 'part upload returned no ETag',
    });
  });
}

function failed(error: SyncError) {
  return { ok: false as const, error };
}

/** A body whose length is known, and of which one hears how far it has been read. */
class PartBody extends Blob {
  override readonly size: number;

  constructor(
    private readonly content: Uint8Array<ArrayBuffer>,
    private readonly onRead: (isLast: boolean) => void,
  ) {
    super([]);
    this.size = content.length;
  }

  override stream(): ReadableStream<Uint8Array<ArrayBuffer>> {
    let position = 0;

    return new ReadableStream({
      pull: (slices) => {
        const isLast = position >= this.size;
        this.onRead(isLast);
        if (isLast) return slices.close();

        slices.enqueue(this.content.subarray(position, position + SLICE_BYTES));
        position += SLICE_BYTES;
      },
    });
  }
}

/** Gives up once the connection has taken nothing for a minute. */
async function send({ url, body, contentType }: MediaPart): Promise<Response> {
  const control = new AbortController();
  let timer: NodeJS.Timeout | undefined;
  const waitAgain = (isAllRead: boolean) => {
    clearTimeout(timer);
    const restMs = isAllRead ? body.length / SLOWEST_BYTES_PER_MS : 0;
    timer = setTimeout(() => control.abort(), IDLE_TIMEOUT_MS + restMs);
  };

  try {
    return await fetchFromNetwork(url, {
      method: 'PUT',
      headers: { 'Content-Type': contentType },
      body: new PartBody(body, waitAgain),
      signal: control.signal,
    });
  } finally {
    clearTimeout(timer);
  }
}
