/*
 * Checks that encryption survives a restart, refuses foreign keys and altered bytes, and fails
 * openly without a keyring. Since a key is remembered per `createSecrets` call, a second call on
 * the same vault plays a later launch.
 */
import { expect, it } from 'vitest';
import { createSecrets, type Vault } from './secrets';

function memoryVault(): Vault {
  let stored: string | null = null;
  return {
    getPassword: () => stored,
    setPassword: (password) => {
      stored = password;
    },
  };
}

it('reads in a later launch what it encrypted, but not with another key or after tampering', async () => {
  const vault = memoryVault();
  const encrypted = await createSecrets(() => vault).encryptString('pairing code');

  expect(encrypted.includes('pairing code')).toBe(false);
  expect(await createSecrets(() => vault).decryptString(encrypted)).toBe('pairing code');
  // Passing the factory itself opens an empty vault, so a different random key is made.
  await expect(createSecrets(memoryVault).decryptString(encrypted)).rejects.toThrow();
  // Bytes 12 to 15 open the ciphertext, right behind the nonce.
  await expect(createSecrets(() => vault).decryptString(encrypted.fill(0, 12, 16))).rejects.toThrow();
});

it('is unavailable, and encrypts nothing, where the key cannot be kept', async () => {
  const secrets = createSecrets(() => ({
    getPassword: () => null,
    setPassword() {
      throw new Error('No keyring');
    },
  }));

  expect(await secrets.isEncryptionAvailable()).toBe(false);
  await expect(secrets.encryptString('pairing code')).rejects.toThrow('No keyring');
});
