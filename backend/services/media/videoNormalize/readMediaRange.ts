import { open, realpath } from 'node:fs/promises';
import { dirname } from 'node:path';
import { isPathWithinBase, resolveUserDataPath } from '@backend/utils/files/pathSecurity';
import type { MediaRange } from '@shared/bridge/mediaNormalize';

/** Far above any real read; it only bounds what a malformed request can allocate. */
const MAX_RANGE_BYTES = 16 * 1024 ** 2;

/** `end` is not included, and is cut at the end of the file. */
export async function readMediaRange(
  libraryRoot: string,
  relPath: string,
  start: number,
  end: number,
): Promise<MediaRange> {
  if (relPath === '') throw new Error('Invalid path');
  if (!Number.isInteger(start) || !Number.isInteger(end) || start < 0 || end < start)
    throw new Error('Invalid range');
  if (end - start > MAX_RANGE_BYTES)
    throw new Error(`Requested range too large (max ${MAX_RANGE_BYTES} bytes)`);

  const path = await resolveUserDataPath(relPath, dirname(libraryRoot));
  if (!isPathWithinBase(path, await realpath(libraryRoot))) throw new Error('Path escapes the media library');

  await using file = await open(path);
  const { size: totalSize } = await file.stat();
  const bytes = new Uint8Array(Math.max(0, Math.min(end, totalSize) - start));
  const { bytesRead } = await file.read(bytes, 0, bytes.length, start);

  return { bytes: bytesRead < bytes.length ? bytes.slice(0, bytesRead) : bytes, totalSize };
}
