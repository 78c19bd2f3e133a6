import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';

/** Streamed: the library holds videos of many gigabytes. */
export async function hashFileSha256(path: string): Promise<string> {
  const hash = createHash('sha256');
  for await (const bytes of createReadStream(path, { highWaterMark: 256 * 1024 })) hash.update(bytes);

  return hash.digest('hex');
}

/** The id under which the library keeps these bytes. */
export async function hashFileMediaId(path: string): Promise<string> {
  return (await hashFileSha256(path)).slice(0, 16);
}
