import type { ShellWebContents } from '@shell/windows';
import { logger } from '../utils/logger';
import { type AppPagePolicy, addressProtocol, isOwnAppPage } from './appPagePolicy';

const BLOCK_LOG_WINDOW_MS = 10_000;

/** Keeps a followed link or a dropped file from replacing one of the program's pages. */
export function attachNavigationGuard(page: ShellWebContents, policy: AppPagePolicy, label: string): void {
  page.on('will-navigate', (event, url) => {
    if (isOwnAppPage(url, policy)) return;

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
