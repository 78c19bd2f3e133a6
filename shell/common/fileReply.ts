import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { lookup } from 'mrmime';
import type { SchemeReply, SchemeRequest } from '../schemes';

interface ByteRange {
  start: number;
  end: number;
}

/** A header that is not one plain byte range asks for the whole file. */
function requestedRange(header: string | null, size: number): ByteRange | 'whole' | 'unsatisfiable' {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (!first && !last) return 'whole';

  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  return start > end ? 'unsatisfiable' : { start, end };
}

/** Answers a request for one file: its type, the range asked for, and a body read only as it is consumed. */
export async function fileReply(
  path: string,
  { method, headers: asked }: Omit<SchemeRequest, 'url'>,
): Promise<SchemeReply> {
  const file = await stat(path).catch(() => null);
  if (!file?.isFile()) return { status: 404 };

  const range = requestedRange(asked.get('range'), file.size);
  if (range === 'unsatisfiable') {
    return { status: 416, headers: { 'content-range': `bytes */${file.size}` } };
  }

  const { start, end } = range === 'whole' ? { start: 0, end: file.size - 1 } : range;
  const headers = {
    'accept-ranges': 'bytes',
    'content-length': String(end - start + 1),
    'content-type': lookup(path) ?? 'application/octet-stream',
    ...(range !== 'whole' && { 'content-range': `bytes ${start}-${end}/${file.size}` }),
  };

  const hasBody = method !== 'HEAD' && file.size > 0;
  return {
    status: range === 'whole' ? 200 : 206,
    headers,
    body: hasBody ? readFileRange(path, { start, end }) : null,
  };
}

/** A generator, so that the file is opened only once the page reads, and closed when it lets go. */
export async function* readFileRange(
  path: string,
  range: Partial<ByteRange> & { highWaterMark?: number },
): AsyncGenerator<Uint8Array> {
  yield* createReadStream(path, range);
}
