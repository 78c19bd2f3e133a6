/*
 * Imports and exports media packages, and hands the page the package files that are waiting to be
 * opened. Waiting paths sit in a shared queue, which the page empties by asking and which can push
 * further paths to the main window.
 */
import type { MediaLibrary } from '@backend/services/media/mediaLibrary';
import { MediaPackageService } from '@backend/services/media/packages/MediaPackageService';
import { packageOpenQueue } from '@backend/services/media/packages/packageOpenQueue';
import { mediaPackageChannels as channels } from '@shared/bridge/mediaPackages';
import { BaseHandler } from '../../BaseHandler';
import type { HandlerEntry } from '../../handlerEntry';
import { MAIN_WINDOW_ONLY } from '../../handlerEntry';
import { createPageGoneWatch } from '../../pageGoneWatch';
import { pushTo } from '../../pushTo';
import type { IpcDependencies } from '../../setup/dependencies';

export class MediaPackageHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(
    private readonly library: MediaLibrary,
    private readonly deps: Pick<IpcDependencies, 'shell' | 'getMainWindow'>,
  ) {
    super();

    // Sets the sender on the shared queue, so building a second handler would set it again. The
    // window is looked up per path.
    packageOpenQueue.setSender((path) => pushTo(deps.getMainWindow(), channels.onOpenPackageFile, path));
  }

  getName(): string {
    return 'MediaPackageHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { shell, getMainWindow } = this.deps;
    const packages = new MediaPackageService(this.library, shell.app.getVersion());
    // When the page goes away the queue is disarmed, as there is no listener left for a pushed
    // path.
    const watchPage = createPageGoneWatch(() => packageOpenQueue.disarm());

    return [
      this.wrapHandler(channels.importPackage, (_, path) => packages.import(path)),
      this.command(channels.exportPackage, (id, destPath) => packages.export(id, destPath)),
      this.wrapHandler(channels.showExportPackageDialog, async (_, id) =>
        shell.dialogs.showSaveDialog(null, await packages.saveDialogFor(id)),
      ),
      this.wrapHandler(channels.consumePendingPackageFiles, () => {
        // Watching starts before the queue is emptied, so the loss of the page that takes the
        // paths is noticed.
        watchPage(getMainWindow());
        return packageOpenQueue.consume();
      }),
    ];
  }
}
