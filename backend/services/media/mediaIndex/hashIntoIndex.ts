import { hashFileSha256 } from '../item/hashFileSha256';
import type { MediaIndexRow } from './indexRecords';
import type { MediaIndex } from './MediaIndex';

/** Reads the master at `path`, and notes its digest unless it has been replaced meanwhile. */
export async function hashIntoIndex(
  index: MediaIndex,
  { id, relPath, bytes }: Pick<MediaIndexRow, 'id' | 'relPath' | 'bytes'>,
  path: string,
): Promise<string> {
  const digest = await hashFileSha256(path);
  const current = index.get(id);
  if (current?.relPath === relPath && current.bytes === bytes) index.setSha256(id, digest);
  return digest;
}
