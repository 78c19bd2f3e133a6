import { randomBytes, randomUUID } from 'node:crypto';
import { existsSync, globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeFileAtomicSync } from '@backend/utils/files/writeFileAtomic';
import { createLogger } from '@backend/utils/logger';
import { errorFields } from '@shared/utils/errorName';
import type { ShellSecrets } from '@shell/system';

const logger = createLogger('LicensedText');

const KEY_BYTES = 32;
const OWNER_ONLY = 0o600;

export interface Keyring {
  /** Makes a key when there is none yet. */
  sealingKey(): Buffer;
  openingKeys(): Buffer[];
}

/**
 * The key lives in the system's vault, or in a file that only the user can read where there is no
 * vault. The two are kept apart, so a vault that is locked today still opens its texts tomorrow.
 * For the same reason a key that cannot be read is never written over: a new one goes beside it.
 */
export function loadKeyring(dataFolder: string, secrets: ShellSecrets): Keyring {
  const vaultPath = join(dataFolder, 'licensed-text.vault');
  const filePath = join(dataFolder, 'licensed-text.key');

  const keys = [
    readKey(vaultPath, (stored) => Buffer.from(secrets.decryptString(stored), 'base64')),
    ...globSync('licensed-text*.key', { cwd: dataFolder }).map((name) =>
      readKey(join(dataFolder, name), (stored) => stored),
    ),
  ].filter((key) => key !== null);

  function createKey(): Buffer {
    const key = randomBytes(KEY_BYTES);
    if (secrets.isEncryptionAvailable() && !existsSync(vaultPath)) {
      writeFileAtomicSync(vaultPath, secrets.encryptString(key.toString('base64')), OWNER_ONLY);
    } else {
      const freePath = existsSync(filePath)
        ? join(dataFolder, `licensed-text-${randomUUID()}.key`)
        : filePath;
      writeFileAtomicSync(freePath, key, OWNER_ONLY);
    }
    keys.push(key);
    return key;
  }

  return { sealingKey: () => keys[0] ?? createKey(), openingKeys: () => keys };
}

function readKey(path: string, unwrap: (stored: Buffer) => Buffer): Buffer | null {
  if (!existsSync(path)) return null;

  try {
    const key = unwrap(readFileSync(path));
    return key.length === KEY_BYTES ? key : null;
  } catch (error) {
    logger.warn('A licensed text key could not be read', errorFields(error));
    return null;
  }
}
