/*
 * Turns a scheme handler's reply into a web Response and back again, where a body that is neither
 * text nor bytes is streamed one chunk per pull.
 */
import type { SchemeReply } from '../schemes';

function streamOf(body: AsyncIterable<Uint8Array>): ReadableStream<Uint8Array> {
  const chunks = body[Symbol.asyncIterator]();

  return new ReadableStream({
    async pull(controller) {
      const { done, value } = await chunks.next();
      if (done) controller.close();
      else controller.enqueue(value);
    },
    // A reader that gives up early also ends the iterator, so that a generator's cleanup runs.
    cancel: () => void chunks.return?.(),
  });
}

export function webResponseOf({ body = null, ...init }: SchemeReply): Response {
  const isWhole = body === null || typeof body === 'string' || body instanceof Uint8Array;
  return new Response(isWhole ? body : streamOf(body), init);
}

export const replyOf = ({ status, headers, body }: Response): SchemeReply => ({
  status,
  headers: Object.fromEntries(headers),
  body,
});
