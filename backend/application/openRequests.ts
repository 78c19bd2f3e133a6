/*
 * Connects the system's open events to the main window. Sign-in links are pushed straight to the
 * page, while package files go into a shared queue. A second launch passes its arguments to this
 * one, which looks for a link first, then checks whether the program is already ending, and only
 * then takes the packages.
 */
import { authChannels } from '@shared/bridge/app';
import { errorFields } from '@shared/utils/errorName';
import type { ShellApp } from '@shell/app';
import type { ShellWindow } from '@shell/windows';
import { pushTo } from '../ipc/pushTo';
import { packageOpenQueue, packagePathsFromArgv } from '../services/media/packages/packageOpenQueue';
import { fileLogger as log } from '../utils/fileLogger';
import { bringToFront, focusWindow } from '../windows/mainWindow';

const DEEP_LINK_SCHEME = 'orvane';

const isDeepLink = (text: string) => text.startsWith(`${DEEP_LINK_SCHEME}://`);

/** Takes what the operating system asks the program to open: second launches, deep links and package files. */
export function listenForOpenRequests(
  app: ShellApp,
  getMainWindow: () => ShellWindow | null,
  isLeaving: () => boolean,
): void {
  function bringForward(window: ShellWindow | null): void {
    if (window) bringToFront(app, window);
  }

  function handleAuthDeepLink(url: string): void {
    // Other addresses are ignored without a word in the log.
    if (!isDeepLink(url)) return;

    // The query carries the sign-in code.
    log.info(`🔗 Deep link received: ${url.replace(/[?#].*/s, '')} (query redacted)`);

    // A link is never kept for later: only the page that began the sign-in can complete it.
    const window = getMainWindow();
    if (!window)
      log.warn('Deep link arrived with no main window — dropped (no pending sign-in flow can exist)');

    bringForward(window);
    pushTo(window, authChannels.onDeepLink, url);
  }

  function handleSecondLaunch(argv: string[]): void {
    const deepLink = argv.find(isDeepLink);
    if (deepLink) {
      handleAuthDeepLink(deepLink);
      return;
    }

    // A program that is ending cannot serve the request, so a new start is asked for with the same
    // arguments. `slice(1)` leaves out the first entry, the program's own path.
    if (isLeaving()) {
      log.info('Opened again while it was ending: starting anew');
      app.relaunch({ args: argv.slice(1) });
      return;
    }

    const packages = packagePathsFromArgv(argv);
    if (packages.length > 0) log.info(`📦 ${packages.length} package file(s) opened from the OS`);
    packageOpenQueue.enqueue(packages);

    // Brought into view even without packages, since a plain second launch means that the operator
    // wants to see the program.
    const window = getMainWindow();
    if (window) focusWindow(window);
    else log.warn('second-instance relayed with no live main window to focus');
  }

  app.on('open-url', handleAuthDeepLink);
  app.on('second-instance', handleSecondLaunch);
  app.on('open-file', (path) => {
    packageOpenQueue.enqueue([path]);
    bringForward(getMainWindow());
  });

  // The first launch gets no `second-instance` event, so its own arguments are queued here.
  packageOpenQueue.enqueue(process.argv);
}

export function registerDeepLinkScheme(app: ShellApp): void {
  // A refusal is only logged, so it does not stop the launch.
  try {
    app.setAsDefaultProtocolClient(DEEP_LINK_SCHEME);
  } catch (error) {
    log.warn('Deep-link protocol registration failed:', errorFields(error));
  }
}
