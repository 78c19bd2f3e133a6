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

it('reads in a later launch what it encrypted, but not with another key or after tampering', () => {
  const vault = memoryVault();
  const encrypted = createSecrets(() => vault).encryptString('pairing code');

  expect(encrypted.includes('pairing code')).toBe(false);
  expect(createSecrets(() => vault).decryptString(encrypted)).toBe('pairing code');
  expect(() => createSecrets(memoryVault).decryptString(encrypted)).toThrow();
  expect(() => createSecrets(() => vault).decryptString(encrypted.fill(0, 12, 16))).toThrow();
});

it('is unavailable, and encrypts nothing, where the key cannot be kept', () => {
  const secrets = createSecrets(() => ({
    getPassword: () => null,
    setPassword() {
      throw new Error('No keyring');
    },
  }));

  expect(secrets.isEncryptionAvailable()).toBe(false);
  expect(() => secrets.encryptString('pairing code')).toThrow('No keyring');
});
