import { randomBytes, randomUUID } from 'node:crypto';
import { existsSync, globSync, readFileSync, rmSync } from 'node:fs';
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
export async function loadKeyring(dataFolder: string, secrets: ShellSecrets): Promise<Keyring> {
  const vaultPath = join(dataFolder, 'licensed-text.vault');
  const filePath = join(dataFolder, 'licensed-text.key');

  const stored = await Promise.all([
    readKey(vaultPath, async (sealed) => Buffer.from(await secrets.decryptString(sealed), 'base64')),
    ...globSync('licensed-text*.key', { cwd: dataFolder }).map((name) =>
      readKey(join(dataFolder, name), async (key) => key),
    ),
  ]);
  const keys = stored.filter((key) => key !== null);

  /** The vault takes its time, and no text may be sealed with a key that is stored nowhere yet. */
  function createKey(): Buffer {
    const key = randomBytes(KEY_BYTES);
    const path = existsSync(filePath) ? join(dataFolder, `licensed-text-${randomUUID()}.key`) : filePath;
    writeFileAtomicSync(path, key, OWNER_ONLY);
    keys.push(key);

    moveToVault(key, path).catch((error: unknown) =>
      logger.warn('A licensed text key stays in its file', errorFields(error)),
    );
    return key;
  }

  async function moveToVault(key: Buffer, path: string): Promise<void> {
    if (existsSync(vaultPath) || !(await secrets.isEncryptionAvailable())) return;

    writeFileAtomicSync(vaultPath, await secrets.encryptString(key.toString('base64')), OWNER_ONLY);
    rmSync(path);
  }

  return { sealingKey: () => keys[0] ?? createKey(), openingKeys: () => keys };
}

async function readKey(path: string, unwrap: (stored: Buffer) => Promise<Buffer>): Promise<Buffer | null> {
  if (!existsSync(path)) return null;

  try {
    const key = await unwrap(readFileSync(path));
    return key.length === KEY_BYTES ? key : null;
  } catch (error) {
    logger.warn('A licensed text key could not be read', errorFields(error));
    return null;
  }
}
