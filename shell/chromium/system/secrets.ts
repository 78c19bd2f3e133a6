/*
 * Encrypts short texts with one random key that is kept in the system's keyring. The key is
 * fetched, or made and stored, on first use and then remembered in the closure. Encryption yields
 * nonce, ciphertext and tag in one buffer, which decryption cuts up by the same lengths.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { createRequire } from 'node:module';
import type { ShellSecrets } from '../../system';

const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** One protected text. Both members throw where the system has no keyring. */
export interface Vault {
  getPassword(): string | null;
  setPassword(password: string): void;
}

export function openSystemVault(): Vault {
  // Loaded on call rather than on import, so a module that fails to load makes only `key` throw,
  // which `isEncryptionAvailable` turns into false.
  const { Entry }: typeof import('@napi-rs/keyring') = createRequire(import.meta.url)('@napi-rs/keyring');
  // The kernel's own store, the other choice on Linux, forgets the key at every restart.
  return new Entry('Orvane Safe Storage', 'Orvane', { linux: { store: 'secret-service' } });
}

export function createSecrets(openVault: () => Vault): ShellSecrets {
  let knownKey: Buffer | undefined;

  function key(): Buffer {
    if (knownKey) return knownKey;

    const vault = openVault();
    const stored = vault.getPassword();
    const found = stored === null ? randomBytes(KEY_BYTES) : Buffer.from(stored, 'base64');
    // Stored before it is remembered: if this throws, no text is ever encrypted with a key that
    // the next launch would lack.
    if (stored === null) vault.setPassword(found.toString('base64'));

    knownKey = found;
    return found;
  }

  return {
    async isEncryptionAvailable() {
      try {
        return key().length === KEY_BYTES;
      } catch {
        return false;
      }
    },

    async encryptString(text) {
      // GCM needs a new nonce for each text under the same key.
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(CIPHER, key(), nonce);
      // The tag exists only after `final`, so the order matters. A text of 12 bytes gives 12 + 12
      // + 16 = 40.
      return Buffer.concat([nonce, cipher.update(text, 'utf8'), cipher.final(), cipher.getAuthTag()]);
    },

    async decryptString(encrypted) {
      const nonce = encrypted.subarray(0, NONCE_BYTES);
      const decipher = createDecipheriv(CIPHER, key(), nonce, { authTagLength: TAG_BYTES });
      decipher.setAuthTag(encrypted.subarray(-TAG_BYTES));

      const body = encrypted.subarray(NONCE_BYTES, -TAG_BYTES);
      // `final` throws when the tag does not match.
      return Buffer.concat([decipher.update(body), decipher.final()]).toString('utf8');
    },
  };
}
