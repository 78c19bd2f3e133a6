/*
 * Lets the page list and change media folders, and pushes a fresh snapshot to the main window when
 * the service reports a change. The service may be null: listing then answers with nothing, while
 * each request to change something throws.
 */
import { mediaFolderChannels as channels } from '@shared/bridge/mediaFolders';
import { MEDIA_FOLDER_ERROR } from '@shared/mediaFolders/types';
import type { ShellWindow } from '@shell/windows';
import type { MediaFolderService } from '../../../services/media/mediaFolders/MediaFolderService';
import { BaseHandler } from '../../BaseHandler';
import type { HandlerEntry } from '../../handlerEntry';
import { MAIN_WINDOW_ONLY } from '../../handlerEntry';
import { pushTo } from '../../pushTo';

/** Registered even without a service, so that the page gets a clean refusal rather than a missing channel. */
export class MediaFoldersHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(
    private readonly service: MediaFolderService | null,
    getMainWindow: () => ShellWindow | null,
  ) {
    super();
    // Subscribes once, at construction, but looks the window up at each change, so a window opened
    // later is reached too. The full snapshot is sent, so the page can replace its state without
    // merging.
    service?.onChanged(() => pushTo(getMainWindow(), channels.onFoldersChanged, service.snapshot()));
  }

  getName(): string {
    return 'MediaFoldersHandler';
  }

  getHandlers(): HandlerEntry[] {
    return [
      this.wrapHandler(
        channels.listFolders,
        () => this.service?.snapshot() ?? { folders: [], placements: [] },
      ),
      this.wrapHandler(channels.createFolder, (_, name, parentId) =>
        this.requireService().store.createFolder(name, parentId),
      ),
      this.wrapHandler(channels.renameFolder, (_, folderId, name) => {
        this.requireService().store.renameFolder(folderId, name);
        return null;
      }),
      this.wrapHandler(channels.deleteFolder, (_, folderId) =>
        this.requireService().store.deleteFolder(folderId),
      ),
      this.wrapHandler(channels.moveToFolder, (_, localIds, folderId) => {
        // Moving goes through the service itself, while creating, renaming and deleting go to its
        // store.
        this.requireService().moveLocal(localIds, folderId);
        return null;
      }),
    ];
  }

  private requireService(): MediaFolderService {
    // Called inside each request, not at construction, so a missing service fails the single call
    // and not the registration.
    if (!this.service) throw new Error(MEDIA_FOLDER_ERROR.unavailable);
    return this.service;
  }
}
