/*
 * Puts the electron-updater library behind the shell's interface. The emitter and its methods
 * exist at once, but the library's updater is made in configure, which chooses the class for the
 * platform, sets it up and forwards its events. Until then a check answers null, and the other two
 * methods do nothing.
 */
import { autoUpdater as macInstaller } from 'electron';
import { AppImageUpdater, type AppUpdater, MacUpdater, NsisUpdater } from 'electron-updater';
import { Emitter } from '../common/Emitter';
import type { ShellUpdater, UpdaterEvents } from '../updater';

function createPlatformUpdater(platform: NodeJS.Platform): AppUpdater {
  if (platform === 'darwin') return new MacUpdater();
  return platform === 'win32' ? new NsisUpdater() : new AppImageUpdater();
}

export function createUpdater(platform = process.platform): ShellUpdater {
  const events = new Emitter<UpdaterEvents>();
  let updater: AppUpdater | null = null;

  return Object.assign(events, {
    configure(feedUrl, logger) {
      updater = createPlatformUpdater(platform);
      updater.logger = logger;
      updater.setFeedURL({ provider: 'generic', url: feedUrl });
      updater.autoDownload = true;
      updater.autoInstallOnAppQuit = true;
      updater.allowDowngrade = false;

      updater.on('checking-for-update', () => events.emit('checking-for-update'));
      updater.on('update-available', ({ version }) => events.emit('update-available', version));
      updater.on('update-not-available', () => events.emit('update-not-available'));
      updater.on('download-progress', (progress) => events.emit('download-progress', progress));
      updater.on('error', (error) => events.emit('error', error));

      // On a Mac two events make one announcement: the library's stores the version, say 3.0.0,
      // and the system's later one announces it. Elsewhere the first does both.
      let downloaded = '';
      const isMac = platform === 'darwin';
      const announce = () => events.emit('update-downloaded', downloaded);
      updater.on('update-downloaded', ({ version }) => {
        downloaded = version;
        if (!isMac) announce();
      });
      // macOS has yet to take the release from the updater then, and may refuse it.
      if (isMac) macInstaller.on('update-downloaded', announce);
    },

    async checkForUpdates() {
      // Null covers both an updater that is not configured and a library that declines to check.
      const result = await updater?.checkForUpdates();
      if (!result) return null;
      return {
        isUpdateAvailable: result.isUpdateAvailable,
        download: result.downloadPromise ?? undefined,
      };
    },

    // The first argument installs without a wizard on Windows, the second starts the program again
    // afterwards.
    quitAndInstall: () => updater?.quitAndInstall(true, true),
    // This has to follow configure, which turns installing at a quit on.
    setInstallsOnQuit(installs) {
      if (updater) updater.autoInstallOnAppQuit = installs;
    },
  } satisfies Omit<ShellUpdater, 'on' | 'once'>);
}
