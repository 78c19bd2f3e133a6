import { randomUUID } from 'node:crypto';
import { rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { renameWithRetry } from '@backend/utils/renameWithRetry';

/**
 * An atomic write inside an item folder. Unlike `writeFileAtomic` it never makes the folder, which would
 * bring back the shell of an item that was deleted meanwhile.
 */
export async function replaceItemFile(path: string, content: string | Uint8Array): Promise<void> {
  const temporaryPath = join(dirname(path), `.${basename(path)}.${randomUUID()}.tmp`);

  try {
    await writeFile(temporaryPath, content, { flush: true });
    await renameWithRetry(temporaryPath, path);
  } catch (error) {
    await rm(temporaryPath, { force: true }).catch(() => {});
    throw error;
  }
}
