import { runMain } from '@backend/main';
import { createChromiumShell } from '@shell/chromium/createChromiumShell';
import { version } from '../../package.json';

const { ORVANE_DEV_SERVER, ORVANE_BROWSER_SWITCHES = '' } = process.env;

void runMain(
  createChromiumShell({
    appPath: import.meta.dirname,
    version,
    devServerOrigin: ORVANE_DEV_SERVER,
    switches: ORVANE_BROWSER_SWITCHES.split(/\s+(?=--)/).filter(Boolean),
  }),
);
