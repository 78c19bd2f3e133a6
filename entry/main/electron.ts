/*
 * Starts the backend in an Electron shell; ORVANE_DEV_SERVER counts as development once it is set,
 * even to an empty value.
 */
import { runMain } from '@backend/main';
import { createElectronShell } from '@shell/electron/createElectronShell';
import { version } from '../../package.json';

void runMain(
  createElectronShell({
    appPath: import.meta.dirname,
    version,
    isDevelopment: process.env.ORVANE_DEV_SERVER !== undefined,
  }),
);
