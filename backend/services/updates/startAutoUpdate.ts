import { updateChannels } from '@shared/bridge/app';
import type { Shell } from '@shell/shell';
import { pushToAll } from '../../ipc/pushTo';
import type { CrashReporter } from '../../lifecycle/crash/CrashReporter';
import { osNotify } from '../../utils/osNotify';
import { getCloudSettings } from '../cloud/cloudSettings';
import { AutoUpdateService } from './AutoUpdateService';
import { warnIfUpdatesCannotLand } from './installLocationWarning';

/** Null where the program is not to update itself: in development, without a feed, or where the host cannot. */
export function startAutoUpdate(
  shell: Shell,
  userData: string,
  crashReporter: CrashReporter,
): AutoUpdateService | null {
  const { updateFeedUrl: feedUrl } = getCloudSettings();
  if (!shell.app.isPackaged || !feedUrl || shell.missingCapabilities.has('updates')) return null;

  warnIfUpdatesCannotLand(shell.dialogs, process.execPath);
  const service = new AutoUpdateService({
    updater: shell.updater,
    feedUrl,
    version: shell.app.getVersion(),
    userData,
    crashReporter,
    announceInstall: () =>
      osNotify(shell, {
        title: 'Updating Orvane',
        body: 'Installing the update — the app will reopen by itself when it finishes.',
        silent: true,
        force: true,
      }),
  });
  service.onStatusChange((status) => pushToAll(shell.windows, updateChannels.onStatusChanged, status));
  service.start();
  return service;
}
