import { createRequire } from 'node:module';

/** An `import` would also load all that the module offers lazily: a whole network client, for 60 ms and 5 MB of each start. */
export const { createServer, setGlobalProxyFromEnv, STATUS_CODES }: typeof import('node:http') =
  createRequire(import.meta.url)('node:http');
