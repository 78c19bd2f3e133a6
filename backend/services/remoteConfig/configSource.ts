import { REMOTE_CONFIG_PATH } from '@cloud/remoteConfig';
import type { CloudSettings } from '@shared/config/cloudSettings';
import { type ApiClient, createApiClient, orvaneApi } from '../cloud/apiClient';

export interface ConfigSource {
  client: ApiClient;
  path: string;
  /** The publisher's Ed25519 key, in Base64. */
  publicKey: string;
}

/** Where the signed configuration comes from: an address of its own, or else the web API. Null when that is off. */
export function findConfigSource(settings: CloudSettings): ConfigSource | null {
  const { remoteConfigKey: publicKey, remoteConfigUrl, webApiUrl } = settings;
  if (!publicKey) return null;

  if (remoteConfigUrl) {
    const { origin, pathname, search } = new URL(remoteConfigUrl);
    return { client: createApiClient(origin), path: pathname + search, publicKey };
  }
  return webApiUrl ? { client: orvaneApi, path: REMOTE_CONFIG_PATH, publicKey } : null;
}
