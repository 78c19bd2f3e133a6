import { buildProgram } from './build/buildProgram';
import { chooseHost, runProgram } from './setup/runProgram';

const host = chooseHost();
await buildProgram();
process.exit(await runProgram(host, { NODE_ENV: 'production', ORVANE_DEV_SERVER: undefined }));
