/*
 * Answers a request for a file as a web Response. The range header is resolved against the file's
 * current size into inclusive ends, from which the status, the headers and the stream's limits all
 * follow.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { lookup } from 'mrmime';

interface ByteRange {
  start: number;
  end: number;
}

/** A header that is not one plain byte range asks for the whole file. */
function requestedRange(header: string | null, size: number): ByteRange | 'whole' | 'unsatisfiable' {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  // These are strings, so a '0' counts as given.
  if (!first && !last) return 'whole';

  // With 10 bytes, '-4' gives 6 to 9, and '-40' starts at 0 rather than below it.
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  return start > end ? 'unsatisfiable' : { start, end };
}

/** Answers a request for one file: its type, the range asked for, and a body read only as it is consumed. */
export async function fileResponse(path: string, request: RequestInit = {}): Promise<Response> {
  const file = await stat(path).catch(() => null);
  if (!file?.isFile()) return new Response(null, { status: 404 });

  const range = requestedRange(new Headers(request.headers).get('range'), file.size);
  if (range === 'unsatisfiable') {
    return new Response(null, { status: 416, headers: { 'content-range': `bytes */${file.size}` } });
  }

  const { start, end } = range === 'whole' ? { start: 0, end: file.size - 1 } : range;
  const headers = new Headers({
    'accept-ranges': 'bytes',
    'content-length': String(end - start + 1),
    'content-type': lookup(path) ?? 'application/octet-stream',
  });
  if (range !== 'whole') headers.set('content-range', `bytes ${start}-${end}/${file.size}`);

  // An empty file has an end of -1, which the read stream would not accept, so it gets no body.
  const hasBody = request.method !== 'HEAD' && file.size > 0;
  const body = hasBody ? streamOf(path, { start, end }) : null;
  return new Response(body, { status: range === 'whole' ? 200 : 206, headers });
}

function streamOf(path: string, range: ByteRange): ReadableStream<Uint8Array> {
  // The stream's end is inclusive like the header's, so the range passes unchanged.
  const file = createReadStream(path, range);
  const chunks = file[Symbol.asyncIterator]();

  return new ReadableStream({
    async pull(controller) {
      const { done, value } = await chunks.next();
      if (done) controller.close();
      else controller.enqueue(value);
    },
    // A reader that gives up early would otherwise leave the file open.
    cancel: () => void file.destroy(),
  });
}
