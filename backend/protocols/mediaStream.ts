import type { Stats } from 'node:fs';
import { stat } from 'node:fs/promises';
import { errorFields } from '@shared/utils/errorName';
import { readFileRange } from '@shell/common/fileReply';
import type { SchemeReply, SchemeRequest } from '@shell/schemes';
import { LRUCache } from 'lru-cache';
import { isAbsenceError } from '../utils/files/pathExists';
import { readFileHead } from '../utils/files/readFileHead';
import { createLogger } from '../utils/logger';
import { type ByteRange, buildMediaHeaders, getMimeType, parseRangeHeader } from './mediaHeaders';

const MAX_CACHED_RANGE_BYTES = 5 * 1024 ** 2;

const log = createLogger('MediaStream');

/** Small ranges from the start of files: the first request of a short video, a probe reading a header. */
const mediaCache = new LRUCache<string, Buffer<ArrayBuffer>>({
  maxSize: 200 * 1024 ** 2,
  sizeCalculation: (bytes) => Math.max(bytes.length, 1),
});

async function bodyFor(filePath: string, file: Stats, range: ByteRange | null) {
  if (range?.start !== 0 || range.end >= MAX_CACHED_RANGE_BYTES) {
    return readFileRange(filePath, range ?? undefined);
  }

  // The size and the time are in the key, so that a file rewritten in place misses.
  const key = `${filePath}:${file.size}:${file.mtimeMs}:${range.end}`;
  const cached = mediaCache.get(key);
  if (cached) return cached;

  // Read whole before answering: filling the cache while streaming kept video tracks from loading in outputs.
  const head = await readFileHead(filePath, range.end + 1);
  mediaCache.set(key, head);
  return head;
}

export const fileNotFound = (): SchemeReply => ({ status: 404, body: 'File not found' });

export async function createStreamReply(
  filePath: string,
  request: SchemeRequest,
  allowOrigin: string | null,
): Promise<SchemeReply> {
  try {
    const file = await stat(filePath);
    if (!file.isFile()) return fileNotFound();

    const range = parseRangeHeader(request.headers.get('Range'), file.size);
    const body = request.method === 'HEAD' ? null : await bodyFor(filePath, file, range);

    return {
      status: range ? 206 : 200,
      headers: buildMediaHeaders(getMimeType(filePath), file.size, range, allowOrigin),
      body,
    };
  } catch (error) {
    log.error('❌ MediaStream: Error serving file:', errorFields(error));
    const headers = { 'Content-Type': 'text/plain' };

    return isAbsenceError(error)
      ? { status: 404, headers, body: 'File not found' }
      : { status: 500, headers, body: 'Internal server error' };
  }
}
