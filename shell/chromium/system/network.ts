import { setGlobalProxyFromEnv } from 'node:http';
import { networkInterfaces } from 'node:os';
import { fileURLToPath } from 'node:url';
import { fileResponse } from '../../common/fileResponse';
import type { ShellNetwork } from '../../schemes';

// Node's own requests go past the proxy that the desktop's environment names.
setGlobalProxyFromEnv();

export const network: ShellNetwork = {
  fetch: (url, init) => (url.startsWith('file:') ? fileResponse(fileURLToPath(url), init) : fetch(url, init)),
  isOnline: () => Object.values(networkInterfaces()).some((list) => list?.some(({ internal }) => !internal)),
  rewriteResponseHeaders() {},
};
