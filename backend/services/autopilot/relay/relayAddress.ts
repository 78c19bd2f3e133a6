import { createApiClient } from '@backend/services/cloud/apiClient';
import { getCloudSettings } from '@backend/services/cloud/cloudSettings';
import { RELAY_HEALTH_PATH } from '@cloud/autopilot/protocol';

const relayApi = createApiClient(() => getCloudSettings().relayUrl);

/** The address of one of the relay's sockets, or null while no relay is set. It can carry a token: never log it. */
export function relaySocketAddress(path: string, query: Record<string, string>): string | null {
  const { relayUrl } = getCloudSettings();
  if (!relayUrl) return null;

  const entries = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  return `${relayUrl.replace(/^http/i, 'ws')}${path}?${entries.join('&')}`;
}

/** A relay that has slept takes a while to answer. Nobody waits for it here. */
export function wakeRelay(): void {
  void relayApi.get(RELAY_HEALTH_PATH, { skipAuth: true, retry: false });
}
