/*
 * Decides whether this launch gets an update service, and ties that service to the shell. Status
 * changes flow from the service to the windows, while the callbacks given to it carry the install
 * notice and the restart back to the shell.
 */
import { updateChannels } from '@shared/bridge/app';
import type { Shell } from '@shell/shell';
import { pushToAll } from '../../ipc/pushTo';
import { osNotify } from '../../utils/osNotify';
import { getCloudSettings } from '../cloud/cloudSettings';
import { AutoUpdateService, type UpdateOptions } from './AutoUpdateService';
import { warnIfUpdatesCannotLand } from './installLocationWarning';

/** Null where the program is not to update itself: in development, without a feed, or where the host cannot. */
export function startAutoUpdate(
  shell: Shell,
  userData: string,
  { isLaunching, quit }: Pick<UpdateOptions, 'isLaunching' | 'quit'>,
): AutoUpdateService | null {
  const { updateFeedUrl: feedUrl } = getCloudSettings();
  if (!shell.app.isPackaged || !feedUrl || shell.missingCapabilities.has('updates')) return null;

  warnIfUpdatesCannotLand(shell.dialogs, process.execPath);
  const service = new AutoUpdateService({
    updater: shell.updater,
    feedUrl,
    version: shell.app.getVersion(),
    userData,
    isLaunching,
    quit,
    announceInstall: () =>
      osNotify(shell, {
        title: 'Updating Orvane',
        body: 'Installing the update — the app will reopen by itself when it finishes.',
        silent: true,
        force: true,
      }),
    restart() {
      shell.app.relaunch({ args: process.argv.slice(1) });
      // The service calls this from its install step, which comes last in a quit, so no further
      // quit is asked for here.
      shell.app.exit(0);
    },
  });
  // Subscribed before `start`, so no change is missed; the listener also runs at once, with
  // `idle`.
  service.onStatusChange((status) => pushToAll(shell.windows, updateChannels.onStatusChanged, status));
  service.start();
  return service;
}
