import type { ResponseHeaders } from '@shell/schemes';
import type { Shell } from '@shell/shell';
import type { ShellWebContents, ShellWindow } from '@shell/windows';
import { fileLogger as log } from '../utils/fileLogger';

const POPUP_CLOSE_DELAY_MS = 1000;

/** What the shell accepts only before it is ready. */
export function configureWebEngine({ app, schemes }: Shell): void {
  const privileges = { standard: true, secure: true, supportFetchAPI: true, corsEnabled: true, stream: true };

  schemes.registerPrivileged([
    { scheme: 'app', privileges },
    { scheme: 'media', privileges: { ...privileges, bypassCSP: true } },
  ]);

  // Many church computers have a block-listed GPU that draws video and canvases perfectly well.
  app.appendCommandLineSwitch('ignore-gpu-blocklist');
  // Otherwise a setting reaches the disk up to a minute late, and a power cut takes it.
  app.appendCommandLineSwitch('enable-aggressive-domstorage-flushing');
}

/**
 * Drops the opener policy, under which a page cannot watch its sign-in pop-up, and lets pages read the public
 * post backgrounds, and nothing else, across origins.
 */
export function adjustResponseHeaders(
  url: string,
  headers: ResponseHeaders,
  postBackgroundsUrl: string | undefined,
): ResponseHeaders {
  const adjusted = withoutHeader(headers, 'cross-origin-opener-policy');
  if (!postBackgroundsUrl || !url.startsWith(postBackgroundsUrl)) return adjusted;

  return { ...withoutHeader(adjusted, 'access-control-allow-origin'), 'Access-Control-Allow-Origin': ['*'] };
}

/** A sign-in pop-up cannot close itself. The delay lets the page receive the result first. */
export function closeSignInPopupsOnReturn(shell: Shell, getMainWindow: () => ShellWindow | null): void {
  function onNavigate(page: ShellWebContents, url: string): void {
    // The relay page carries "authType=" on the way out, and not on the way back.
    if (!url.includes('/__/auth/handler') || url.includes('authType=')) return;

    const popup = shell.windows.fromWebContents(page);
    if (!popup || popup === getMainWindow()) return;

    setTimeout(() => {
      if (popup.isDestroyed()) return;

      log.info('Closing Firebase OAuth popup after auth relay return');
      popup.close();
    }, POPUP_CLOSE_DELAY_MS);
  }

  shell.app.on('web-contents-created', (page) => {
    page.on('did-navigate', (url) => onNavigate(page, url));
    page.on('did-navigate-in-page', (url) => onNavigate(page, url));
  });
}

function withoutHeader(headers: ResponseHeaders, lowerCaseName: string): ResponseHeaders {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => name.toLowerCase() !== lowerCaseName));
}
