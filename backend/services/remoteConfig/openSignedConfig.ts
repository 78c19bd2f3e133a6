import { createPublicKey, verify } from 'node:crypto';
import { type RemoteConfig, remoteConfigSchema, signedRemoteConfigSchema } from '@cloud/remoteConfig';

/** The configuration in a parsed answer, or null unless the publisher signed it. */
export function openSignedConfig(body: unknown, publicKey: string): RemoteConfig | null {
  const signed = signedRemoteConfigSchema.safeParse(body);
  if (!signed.success) return null;

  // The schema puts members in its own order and fills gaps, so the signature comes first.
  const { config, signatureBase64 } = signed.data;
  return isSigned(config, signatureBase64, publicKey)
    ? (remoteConfigSchema.safeParse(config).data ?? null)
    : null;
}

function isSigned(config: unknown, signatureBase64: string, publicKey: string): boolean {
  try {
    const x = Buffer.from(publicKey, 'base64').toString('base64url');
    const key = createPublicKey({ format: 'jwk', key: { kty: 'OKP', crv: 'Ed25519', x } });
    return verify(null, Buffer.from(JSON.stringify(config)), key, Buffer.from(signatureBase64, 'base64'));
  } catch {
    return false;
  }
}
