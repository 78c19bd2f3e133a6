import type { ShellSecrets } from '@shell/system';

/** A stand-in for the system's vault. One that is not available refuses to work, as the real one does. */
export function testVault(isAvailable = true): ShellSecrets {
  const scramble = (bytes: Buffer) => {
    if (!isAvailable) throw new Error('Encryption is not available');
    return Buffer.from(bytes.map((byte) => byte ^ 0x5a));
  };

  return {
    isEncryptionAvailable: async () => isAvailable,
    encryptString: async (text) => scramble(Buffer.from(text)),
    decryptString: async (bytes) => scramble(bytes).toString(),
  };
}
