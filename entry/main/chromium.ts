import { runMain } from '@backend/main';
import { createChromiumShell } from '@shell/chromium/createChromiumShell';
import type { ShellUpdater } from '@shell/updater';
import { version } from '../../package.json';

const { ORVANE_DEV_SERVER, ORVANE_BROWSER_SWITCHES = '', ORVANE_UPDATER } = process.env;

/** From whoever installed the program here, where they have a way to update it. */
const supplied: { updater?: ShellUpdater } = ORVANE_UPDATER
  ? await import(/* @vite-ignore */ ORVANE_UPDATER)
  : {};

void runMain(
  createChromiumShell(
    {
      appPath: import.meta.dirname,
      version,
      devServerOrigin: ORVANE_DEV_SERVER,
      switches: ORVANE_BROWSER_SWITCHES.split(/\s+(?=--)/).filter(Boolean),
      // The start awaits this same module later, and reports it should it fail.
      onBrowserStarting: () => void import('@backend/application/Application').catch(() => {}),
    },
    supplied.updater,
  ),
);
