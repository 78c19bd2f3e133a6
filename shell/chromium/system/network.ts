import { setDefaultAutoSelectFamilyAttemptTimeout } from 'node:net';
import { networkInterfaces } from 'node:os';
import { fileURLToPath } from 'node:url';
import { fileReply } from '../../common/fileReply';
import { setGlobalProxyFromEnv } from '../../common/nodeHttp';
import { webResponseOf } from '../../common/webResponse';
import type { ShellNetwork } from '../../schemes';
import { trustSystem } from './trustSystem';

// Node's own requests go past the proxy that the desktop's environment names.
setGlobalProxyFromEnv();

// Where a host has several addresses, Node leaves each after a quarter of a second. A slow network needs longer for any,
// and so does a busy start.
setDefaultAutoSelectFamilyAttemptTimeout(2000);

/** Most networks need no more than Node trusts, so a start is spared the system's certificates until a request fails. */
async function fetchFromNetwork(url: string, init?: RequestInit): Promise<Response> {
  try {
    return await fetch(url, init);
  } catch (error) {
    void trustSystem();
    throw error;
  }
}

async function loadFile(url: string, { method = 'GET', headers }: RequestInit = {}): Promise<Response> {
  return webResponseOf(await fileReply(fileURLToPath(url), { method, headers: new Headers(headers) }));
}

export const network: ShellNetwork = {
  fetch: (url, init) => (url.startsWith('file:') ? loadFile(url, init) : fetchFromNetwork(url, init)),
  async openSocket(url) {
    await trustSystem();
    return new WebSocket(url);
  },
  isOnline: () => Object.values(networkInterfaces()).some((list) => list?.some(({ internal }) => !internal)),
  rewriteResponseHeaders() {},
};
