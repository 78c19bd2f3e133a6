import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { BUILT_IN_REMOTE_CONFIG, REMOTE_CONFIG_PATH, type RemoteConfig } from '@cloud/remoteConfig';
import type { ServiceFrame } from '../frame/ServiceFrame';

/** The publisher, with a key of its own for as long as the cloud runs. */
export function startRemoteConfig(cloud: ServiceFrame) {
  const { publicKey, privateKey } = generateKeyPairSync('ed25519');
  const signed = (config: unknown) => ({
    config,
    signatureBase64: sign(null, Buffer.from(JSON.stringify(config)), privateKey).toString('base64'),
  });
  let body: object;

  /** Publishes the built-in configuration with these changes, as of now. */
  function publish(changes: Partial<RemoteConfig> = {}) {
    const generatedAt = new Date(cloud.state.now()).toISOString();
    body = signed({ ...BUILT_IN_REMOTE_CONFIG, mediaSyncEnabled: true, generatedAt, ...changes });
    return body;
  }
  publish();

  cloud.route(`GET ${REMOTE_CONFIG_PATH}`, ({ headers }) => {
    const etag = `"${createHash('sha256').update(JSON.stringify(body)).digest('hex')}"`;
    if (headers['if-none-match'] === etag) return { status: 304 };
    return { json: body, headers: { ETag: etag } };
  });

  return {
    /** As the program's settings have it. */
    publicKey: Buffer.from(publicKey.export({ format: 'jwk' }).x ?? '', 'base64url').toString('base64'),
    publish,
  };
}
