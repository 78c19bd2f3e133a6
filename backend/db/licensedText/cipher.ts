import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { ShellSecrets } from '@shell/system';
import { type Keyring, loadKeyring } from './keyring';

export interface TextCipher {
  seal(text: string): string;
  /** Plain text comes back unchanged; a sealed text that cannot be opened gives null. */
  open(text: string): string | null;
}

const SEALED_PREFIX = 'orvane-sealed:v1:';
const ALGORITHM = 'aes-256-gcm';
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

let keyring: Keyring | undefined;

/** Reads the keys that there are. A church without licensed text has none, and never sees a keychain prompt. */
export async function initLicensedTextCipher(dataFolder: string, secrets: ShellSecrets): Promise<void> {
  keyring = await loadKeyring(dataFolder, secrets);
}

export function getLicensedTextCipher(): TextCipher {
  return { seal, open };
}

/** A cheap test of stored text or JSON, to skip the opening of the many records that hold nothing sealed. */
export function holdsSealedText(stored: string | null): boolean {
  return stored?.includes(SEALED_PREFIX) ?? false;
}

function keys(): Keyring {
  if (!keyring) throw new Error('The licensed text cipher has not been set up');
  return keyring;
}

function seal(text: string): string {
  if (text === '') return text;

  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv(ALGORITHM, keys().sealingKey(), nonce);
  const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return SEALED_PREFIX + Buffer.concat([nonce, cipher.getAuthTag(), body]).toString('base64');
}

function open(text: string): string | null {
  if (!text.startsWith(SEALED_PREFIX)) return text;

  const sealed = Buffer.from(text.slice(SEALED_PREFIX.length), 'base64');
  for (const key of keys().openingKeys()) {
    const plain = openWith(key, sealed);
    if (plain !== null) return plain;
  }
  return null;
}

function openWith(key: Buffer, sealed: Buffer): string | null {
  try {
    const decipher = createDecipheriv(ALGORITHM, key, sealed.subarray(0, NONCE_BYTES), {
      authTagLength: TAG_BYTES,
    });
    decipher.setAuthTag(sealed.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES));
    return Buffer.concat([
      decipher.update(sealed.subarray(NONCE_BYTES + TAG_BYTES)),
      decipher.final(),
    ]).toString('utf8');
  } catch {
    return null;
  }
}
