import { networkInterfaces } from 'node:os';
import { fileURLToPath } from 'node:url';
import { fileReply } from '../../common/fileReply';
import { setGlobalProxyFromEnv } from '../../common/nodeHttp';
import { webResponseOf } from '../../common/webResponse';
import type { ShellNetwork } from '../../schemes';

// Node's own requests go past the proxy that the desktop's environment names.
setGlobalProxyFromEnv();

async function loadFile(url: string, { method = 'GET', headers }: RequestInit = {}): Promise<Response> {
  return webResponseOf(await fileReply(fileURLToPath(url), { method, headers: new Headers(headers) }));
}

export const network: ShellNetwork = {
  fetch: (url, init) => (url.startsWith('file:') ? loadFile(url, init) : fetch(url, init)),
  isOnline: () => Object.values(networkInterfaces()).some((list) => list?.some(({ internal }) => !internal)),
  rewriteResponseHeaders() {},
};
