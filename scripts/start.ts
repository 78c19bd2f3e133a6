import { arePackagesCurrent } from './setup/installedPackages.js';
import { chooseHost, loadSettingsFile, runProgram } from './setup/runProgram';

loadSettingsFile();
const host = chooseHost();
// An update whose packages have not come yet is not built. What was built last fits the installed ones.
if (arePackagesCurrent()) {
  const { buildProgram } = await import('./build/buildProgram');
  await buildProgram();
}
process.exit(await runProgram(host, { NODE_ENV: 'production', ORVANE_DEV_SERVER: undefined }));
