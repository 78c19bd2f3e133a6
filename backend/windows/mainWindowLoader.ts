import { join } from 'node:path';
import { DEV_SERVER_ORIGIN } from '@shared/shell/devServer';
import { errorFields } from '@shared/utils/errorName';
import { sleep } from '@shared/utils/sleep';
import type { ShellApp } from '@shell/app';
import type { ShellWindow, WebPreferences } from '@shell/windows';
import { getCloudSettings } from '../services/cloud/cloudSettings';
import { createLogger } from '../utils/logger';
import type { AppPagePolicy } from './appPagePolicy';

const DEV_LOAD_ATTEMPTS = 3;
const DEV_RETRY_DELAY_MS = 500;

const log = createLogger('MainWindowLoader');

export function isDevelopment(app: ShellApp): boolean {
  return process.env.NODE_ENV === 'development' || !app.isPackaged;
}

export function getPagePath(app: ShellApp, page: string): string {
  return join(app.getAppPath(), 'renderer-dist', page);
}

export function currentAppPagePolicy(app: ShellApp): AppPagePolicy {
  return {
    mainIndexPath: getPagePath(app, 'index.html'),
    outputShellPath: getPagePath(app, 'output-shell.html'),
    // Whatever the environment says, a packaged build must not hand its bridge to a local port.
    devServerOrigin: app.isPackaged ? undefined : DEV_SERVER_ORIGIN,
    signInHosts: getCloudSettings().signInHosts,
  };
}

/** Every window that carries the bridge takes its preferences from here, so that they cannot drift apart. */
export function createBridgedWebPreferences(
  app: ShellApp,
  overrides: Omit<WebPreferences, 'preload'> = {},
): WebPreferences {
  return {
    devTools: !app.isPackaged,
    spellcheck: true,
    ...overrides,
    preload: app.getBridgeScriptPath(),
    bridgeData: JSON.stringify(getCloudSettings()),
  };
}

/** Loads the workspace page. The development server may still be starting, so it gets a few tries. */
export async function loadMainPage(window: ShellWindow, policy: AppPagePolicy): Promise<void> {
  const { devServerOrigin, mainIndexPath } = policy;

  for (let attempt = 1; !window.isDestroyed(); attempt++) {
    try {
      return await (devServerOrigin ? window.loadURL(devServerOrigin) : window.loadFile(mainIndexPath));
    } catch (error) {
      // A quit on the splash.
      if (window.isDestroyed()) return;
      if (!devServerOrigin) return log.error('Failed to load file:', errorFields(error));
      if (attempt === DEV_LOAD_ATTEMPTS) {
        return log.error('Failed to load frontend after all retries', { devServerOrigin });
      }
      await sleep(DEV_RETRY_DELAY_MS);
    }
  }
}
