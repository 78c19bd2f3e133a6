import { randomUUID } from 'node:crypto';
import { basename, dirname, join } from 'node:path';
import { writeThenRename } from '@backend/utils/files/writeFileAtomic';

/**
 * An atomic write inside an item folder. Unlike `writeFileAtomic` it never makes the folder, which would
 * bring back the shell of an item that was deleted meanwhile.
 */
export async function replaceItemFile(path: string, content: string | Uint8Array): Promise<void> {
  const temporaryPath = join(dirname(path), `.${basename(path)}.${randomUUID()}.tmp`);
  await writeThenRename(temporaryPath, path, content);
}
