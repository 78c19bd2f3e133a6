import type { IncomingHttpHeaders } from 'node:http';
import { isIP } from 'node:net';
import { isLoopbackIPv4, isPrivateIPv4 } from './networkAddress';

interface UpgradeRequest {
  headers: IncomingHttpHeaders;
  socket: { remoteAddress?: string };
}

function hostOf(header = ''): string {
  if (header.startsWith('[')) return /^\[([^\]]*)\]/.exec(header)?.[1] ?? header;
  return header.replace(/:[^:]*$/, '');
}

/**
 * Keeps web pages out. A browser always sends its page's origin, and a site whose name has been pointed
 * at this computer still arrives under that name.
 */
export function refuseUpgrade(
  { headers, socket }: UpgradeRequest,
  networkAllowed: boolean,
): 'origin' | 'host' | 'remote' | null {
  if ('origin' in headers || 'sec-websocket-origin' in headers) return 'origin';

  const host = hostOf(headers.host);
  if (!isIP(host) || (!networkAllowed && !isLoopbackIPv4(host))) return 'host';

  const admits = networkAllowed ? isPrivateIPv4 : isLoopbackIPv4;
  return admits(socket.remoteAddress) ? null : 'remote';
}
