import { getCloudSettings } from '@backend/services/cloud/cloudSettings';

/** The address of one of the relay's sockets, or null while no relay is set. It can carry a token: never log it. */
export function relaySocketAddress(path: string, query: Record<string, string>): string | null {
  const { relayUrl } = getCloudSettings();
  if (!relayUrl) return null;

  const entries = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  return `${relayUrl.replace(/^http/i, 'ws')}${path}?${entries.join('&')}`;
}
