import { buildProgram } from './build/buildProgram';
import { chooseHost, loadSettingsFile, runProgram } from './setup/runProgram';

loadSettingsFile();
const host = chooseHost();
await buildProgram();
process.exit(await runProgram(host, { NODE_ENV: 'production', ORVANE_DEV_SERVER: undefined }));
