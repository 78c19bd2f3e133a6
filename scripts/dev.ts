import { DEV_SERVER_ORIGIN } from '@shared/shell/devServer';
import { createServer } from 'vite';
import { buildProgram } from './build/buildProgram';
import { pageConfig } from './build/bundles';
import { chooseHost, loadSettingsFile, runProgram } from './setup/runProgram';

loadSettingsFile();
const host = chooseHost();
await buildProgram();
// A build leaves "production" here, and the server then gives out pages that cannot take an edit in place.
process.env.NODE_ENV = 'development';

const { hostname, port } = new URL(DEV_SERVER_ORIGIN);
const server = await createServer({
  ...pageConfig(),
  server: {
    host: hostname,
    port: Number(port),
    strictPort: true,
    // The Chromium host shows the pages under an origin of its own, which carries no hot-reload socket.
    hmr: { host: hostname, clientPort: Number(port) },
  },
});
await server.listen();

process.exit(await runProgram(host, { NODE_ENV: 'development', ORVANE_DEV_SERVER: DEV_SERVER_ORIGIN }));
