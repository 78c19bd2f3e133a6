import { open, stat } from 'node:fs/promises';
import { lookup } from 'mrmime';
import type { SchemeReply, SchemeRequest } from '../schemes';

const PIECE_BYTES = 1024 * 1024;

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

async function readPiece(path: string, position: number, length: number) {
  await using file = await open(path);
  const { ino, mtimeMs } = await file.stat();
  const bytes = new Uint8Array(length);
  const { bytesRead } = await file.read(bytes, 0, length, position);
  return { version: `${ino} ${mtimeMs}`, bytes: bytes.subarray(0, bytesRead) };
}

/**
 * The file is open only while a piece is read. A player that has enough holds its request for as long as it plays, and Windows
 * lets nobody move, replace or delete a file that is open.
 */
export async function* readFileRange(
  path: string,
  { start, end }: ByteRange = { start: 0, end: Number.POSITIVE_INFINITY },
): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  let firstVersion: string | undefined;

  for (let position = start; position <= end; ) {
    const { version, bytes } = await readPiece(path, position, Math.min(PIECE_BYTES, end - position + 1));
    firstVersion ??= version;
    if (version !== firstVersion) throw new Error('The file has been replaced');
    if (bytes.length === 0) return;

    position += bytes.length;
    yield bytes;
  }
}
