import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { removeQuietly } from '@backend/utils/files/removeQuietly';
import { createLogger } from '@backend/utils/logger';
import { errorFields } from '@shared/utils/errorName';
import { readMinidump } from './readMinidump';

const log = createLogger('nativeCrashes');

/** Without a stack of ours, by which all such reports would be taken for one. */
class NativeCrash extends Error {
  override name = 'NativeCrash';
  override stack = `${this.name}: ${this.message}`;
}

/** Logs where each process crashed that has left a dump, if reports may be sent, and deletes the dumps in any case. */
export async function reportNativeCrashes(dumpsFolder: string, mayReport: boolean): Promise<void> {
  const files = await readdir(dumpsFolder, { recursive: true }).catch(() => []);

  for (const file of files.filter((name) => name.endsWith('.dmp'))) {
    const path = join(dumpsFolder, file);
    try {
      if (mayReport) {
        const { code, place } = readMinidump(await readFile(path));
        log.error('A process crashed', new NativeCrash(`${code} in ${place}`));
      }
    } catch (error) {
      log.warn('A crash dump could not be read', errorFields(error));
    }
    await removeQuietly(path);
  }
}
