import { fileURLToPath } from 'node:url';
import type { ShellApp } from '@shell/app';
import type { ShellWebContents } from '@shell/windows';
import { isPathWithinBase } from '../utils/files/pathSecurity';
import { logger } from '../utils/logger';
import { addressProtocol } from './appPagePolicy';

const BLOCK_LOG_WINDOW_MS = 10_000;

export function isAppNavigation(
  targetUrl: string,
  policy: { appPath: string; allowDevServer: boolean },
): boolean {
  try {
    const target = new URL(targetUrl);
    if (target.protocol === 'file:') return isPathWithinBase(fileURLToPath(target), policy.appPath);

    const isLoopback =
      /^https?:$/.test(target.protocol) && ['localhost', '127.0.0.1'].includes(target.hostname);
    return policy.allowDevServer && isLoopback;
  } catch {
    return false;
  }
}

/** Keeps a followed link or a dropped file from replacing one of the program's pages. */
export function attachNavigationGuard(app: ShellApp, page: ShellWebContents, label: string): void {
  const policy = { appPath: app.getAppPath(), allowDevServer: !app.isPackaged };

  page.on('will-navigate', (event, url) => {
    if (isAppNavigation(url, policy)) return;

    event.preventDefault();
    logger.throttle(
      `navigationGuard.${label}`,
      BLOCK_LOG_WINDOW_MS,
      'warn',
      'Blocked navigation away from the app',
      {
        window: label,
        protocol: addressProtocol(url),
      },
    );
  });
}
