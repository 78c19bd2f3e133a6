import { createHash, type Hash } from 'node:crypto';
import { open } from 'node:fs/promises';

const CHUNK_BYTES = 1024 ** 2;

/**
 * The hash of a file, to which more can be added. Through one buffer: a stream would leave gigabytes of garbage, whose
 * collection stalls the main process.
 */
export async function beginHashWithFile(path: string): Promise<Hash> {
  await using file = await open(path);
  const buffer = Buffer.allocUnsafe(CHUNK_BYTES);
  const hash = createHash('sha256');

  while (true) {
    const { bytesRead } = await file.read(buffer);
    if (bytesRead === 0) return hash;

    hash.update(buffer.subarray(0, bytesRead));
  }
}

export async function hashFileSha256(path: string): Promise<string> {
  return (await beginHashWithFile(path)).digest('hex');
}

/** The id under which the library keeps these bytes. */
export async function hashFileMediaId(path: string): Promise<string> {
  return (await hashFileSha256(path)).slice(0, 16);
}
