import { AppImageUpdater, type AppUpdater, MacUpdater, NsisUpdater } from 'electron-updater';
import { Emitter } from '../common/Emitter';
import type { ShellUpdater, UpdaterEvents } from '../updater';

function createPlatformUpdater(): AppUpdater {
  if (process.platform === 'darwin') return new MacUpdater();
  return process.platform === 'win32' ? new NsisUpdater() : new AppImageUpdater();
}

export function createUpdater(): ShellUpdater {
  const events = new Emitter<UpdaterEvents>();
  let updater: AppUpdater | null = null;

  return Object.assign(events, {
    configure(feedUrl, logger) {
      updater = createPlatformUpdater();
      updater.logger = logger;
      updater.setFeedURL({ provider: 'generic', url: feedUrl });
      updater.autoDownload = true;
      updater.autoInstallOnAppQuit = true;
      updater.allowDowngrade = false;

      updater.on('checking-for-update', () => events.emit('checking-for-update'));
      updater.on('update-available', ({ version }) => events.emit('update-available', version));
      updater.on('update-not-available', () => events.emit('update-not-available'));
      updater.on('download-progress', (progress) => events.emit('download-progress', progress));
      updater.on('update-downloaded', ({ version }) => events.emit('update-downloaded', version));
      updater.on('error', (error) => events.emit('error', error));
    },

    async checkForUpdates() {
      const result = await updater?.checkForUpdates();
      if (!result) return null;
      return {
        isUpdateAvailable: result.isUpdateAvailable,
        download: result.downloadPromise ?? undefined,
      };
    },

    quitAndInstall: () => updater?.quitAndInstall(true, true),
  } satisfies Omit<ShellUpdater, 'on' | 'once'>);
}
