/*
 * Runs the main process from the first boot mark to an open handlers gate. The order carries the
 * design: the data folder is settled first, then the instance lock is taken, then the crash
 * handlers go in, and only after the shell is ready do the splash and the application appear. The
 * callbacks handed out early read `launch`, `application` and `isEnding` when they are called, so
 * they follow the start as it proceeds. A start that fails shows a notice and exits, while one cut
 * short by a quit just returns.
 */
import type { Shell } from '@shell/shell';
import type { Application } from './application/Application';
import { Launch } from './application/launch/Launch';
import { listenForOpenRequests, registerDeepLinkScheme } from './application/openRequests';
import { settleDataFolder } from './application/settleDataFolder';
import {
  adjustResponseHeaders,
  closeSignInPopupsOnReturn,
  configureWebEngine,
} from './application/webProfile';
import { createHandlersReadyGate } from './ipc/handlersReadyGate';
import { IPCRegistry } from './ipc/IPCRegistry';
import { exitAfterFailedStart } from './lifecycle/crash/exitAfterFailedStart';
import { setupProcessErrorHandlers } from './lifecycle/crash/setupProcessErrorHandlers';
import { getCloudSettings, reportMalformedCloudSettings } from './services/cloud/cloudSettings';
import { startCrashReports } from './services/telemetry/crashReports';
import { getAppPaths } from './utils/appPaths';
import { markBoot } from './utils/bootTiming';
import { fileLogger as log } from './utils/fileLogger';
import { giveBackSpareRoom, keepSpareRoom } from './utils/files/spareRoom';
import { announceConsoleLevel, outliveTerminal } from './utils/logOutput';
import { currentAppPagePolicy } from './windows/mainWindowLoader';
import { restrictPages } from './windows/restrictPages';

/** Not while the start still keeps the disk busy. */
const KEEP_SPARE_ROOM_AFTER_MS = 60_000;

/** The main process, on whichever shell hosts it. Resolves when start-up is over. */
export async function runMain(shell: Shell): Promise<void> {
  const { app } = shell;
  let launch: Launch | undefined;
  let application: Application | undefined;
  // Set by `will-quit` and by a failed start. An orderly quit may begin earlier, which is why the
  // checks below that concern quitting also ask the lifecycle.
  let isEnding = false;

  const getMainWindow = () => application?.getMainWindow() ?? null;
  const getLifecycle = () => application?.getAppLifecycle();

  markBoot('scriptStart');
  // Comes before everything that asks for the data path, beginning with the next line. On failure
  // the program exits with code 1 and no later step runs.
  if (!settleDataFolder(app)) return app.exit(1);
  giveBackSpareRoom(getAppPaths().userData, 'start');
  outliveTerminal();
  announceConsoleLevel();
  reportMalformedCloudSettings();
  startCrashReports(app);
  configureWebEngine(shell);
  listenForOpenRequests(app, getMainWindow, () => getLifecycle()?.isLeaving() ?? false);

  // An instance that does not get the lock leaves here with code 0, before it registers the link
  // scheme, installs crash handlers or opens a window.
  if (!(await app.requestSingleInstanceLock())) return app.exit(0);

  const pagePolicy = currentAppPagePolicy(app);
  const registry = new IPCRegistry({ messaging: shell.messaging, pagePolicy, getMainWindow });
  const gate = createHandlersReadyGate(shell.messaging);

  registerDeepLinkScheme(app);
  closeSignInPopupsOnReturn(shell, getMainWindow);
  // Installed while `application` is still undefined, so each callback has a fallback. Until the
  // application exists, `isPresenting` turns true as soon as `launch` is set, and
  // `saveBeforeFatalExit` has nothing to save.
  setupProcessErrorHandlers({
    shell,
    registry,
    getMainWindow,
    // Once any window shows, staying up is the safer choice.
    isPresenting: () => application?.isPresenting() ?? launch !== undefined,
    isQuitting: () => isEnding || (getLifecycle()?.isQuitting() ?? false),
    saveBeforeFatalExit: () => application?.saveBeforeFatalExit(),
  });

  app.on('will-quit', () => {
    isEnding = true;
  });
  app.on('window-all-closed', () => {
    if (!isEnding) app.quit();
  });
  for (const signal of ['SIGINT', 'SIGTERM']) {
    process.on(signal, () => {
      log.info(`${signal} received — initiating graceful shutdown`);
      const lifecycle = getLifecycle();

      // A signal can arrive before the application is built; there is no lifecycle to ask then, so
      // the shell quits directly.
      if (lifecycle) lifecycle.requestQuit(signal);
      else app.quit();
    });
  }

  try {
    await app.whenReady();
    markBoot('appReady');

    restrictPages(shell, pagePolicy);
    const { postBackgroundsUrl } = getCloudSettings();
    shell.network.rewriteResponseHeaders((url, headers) =>
      adjustResponseHeaders(url, headers, postBackgroundsUrl),
    );

    launch = new Launch(shell, registry, getMainWindow);
    const { splash } = launch;
    splash.showProgress(5, 'Starting…');
    await splash.open();

    // This loads the whole backend, which must not hold back the splash's first frame.
    const { Application } = await import('./application/Application');
    markBoot('appLoaded');
    // A quit may have come while the import was pending. Returning here builds no application and
    // leaves the gate shut.
    if (isEnding) return;

    application = new Application({
      shell,
      registry,
      pagePolicy,
      isLaunching: () => !launch?.isOver,
      onMainWindowCreated: gate.mainWindowCreated,
    });
    const started = await application.startup((percent, message) => splash.showProgress(percent, message));
    launch.startupFinished(started.mainWindow, started.updater);
    // `unref` keeps the waiting timer from holding the process open by itself.
    setTimeout(() => keepSpareRoom(getAppPaths().userData), KEEP_SPARE_ROOM_AFTER_MS).unref();
  } catch (error) {
    // What an ended start runs into is no failure. The gate stays shut: what the page would ask has no answer any more.
    if (isEnding || getLifecycle()?.isQuitting()) return;

    log.error('Fatal error during application startup:', error);
    // The splash would cover the notice, and its closing must not end the program before that is read.
    isEnding = true;
    launch?.splash.close();
    void exitAfterFailedStart(shell, error);
  }
  // Also reached after a failed start, because the catch block falls through once the notice is
  // under way. The returns for an ending program skip it.
  gate.open();
}
