/*
 * Serves program-wide requests from a page by forwarding them to the crash reporter, the first-run
 * service and the desktop shell. All entries use the plain handle, so an error in them rejects the
 * page's call; only openExternal catches its own and answers with a record.
 */
import { crashChannels, firstRunChannels, shellChannels } from '@shared/bridge/app';
import { errorMessage } from '@shared/utils/errorName';
import { resolveFirstRun } from '../../services/account/firstRun';
import { BaseHandler } from '../BaseHandler';
import type { IpcDependencies } from '../setup/dependencies';

/** What a page asks of the program as a whole: how the last run ended, whether this is the first, and links. */
export class AppHandler extends BaseHandler {
  /**
   * The flag is fixed when the handler is built, so a later request still sees the state at launch
   * and not that of the moment it asks.
   */
  constructor(
    private readonly deps: Pick<IpcDependencies, 'shell' | 'paths' | 'crashReporter'>,
    private readonly userDataExistedAtLaunch: boolean,
  ) {
    super();
  }

  getName() {
    return 'AppHandler';
  }

  getHandlers() {
    const { shell, paths, crashReporter } = this.deps;

    return [
      this.handle(crashChannels.recordDirtyExit, () => crashReporter.recordDirtyExit()),
      this.handle(crashChannels.consumeDirtyExit, () => crashReporter.consumeDirtyExit()),
      this.handle(shellChannels.openExternal, (_event, url) => this.openExternal(url)),
      this.handle(firstRunChannels.resolveFirstRun, () =>
        resolveFirstRun({
          userDataPath: paths.userData,
          version: shell.app.getVersion(),
          userDataExistedAtLaunch: this.userDataExistedAtLaunch,
        }),
      ),
    ];
  }

  private async openExternal(url: string) {
    // Links with another scheme, such as http: or file:, are answered with an error and never
    // reach the desktop.
    if (!url.startsWith('https://')) return { success: false, error: 'Only HTTPS URLs are allowed' };

    try {
      // Awaited inside the try block so that a rejected opening also becomes a record.
      await this.deps.shell.desktop.openExternal(url);
      return { success: true };
    } catch (error) {
      return { success: false, error: errorMessage(error) };
    }
  }
}
