/*
 * Serves the media library to the page: listing, importing, file access, display settings,
 * thumbnails and deletion. Listing can queue thumbnail jobs, and a finished thumbnail is first
 * recorded and then pushed to the main window. Changes to items go through one mutation service,
 * whether they come from the page or from another computer. The only state kept here is whether
 * the notice about a migrated library is still owed.
 */
import { dirname } from 'node:path';
import { mediaLibraryChannels as channels, type MediaMetaChange } from '@shared/bridge/media';
import { MEDIA_EXTENSIONS, PACKAGE_EXTENSIONS } from '@shared/media/extensions';
import type { OpenDialogOptions } from '@shell/dialogs';
import { MediaFileAccessService } from '../../../services/media/access/MediaFileAccessService';
import type { MediaImportService } from '../../../services/media/MediaImportService';
import { MediaItemMutationService } from '../../../services/media/MediaItemMutationService';
import { MediaListingService } from '../../../services/media/MediaListingService';
import type { MediaLibrary } from '../../../services/media/mediaLibrary';
import { MediaThumbnailQueue } from '../../../services/media/thumbnails/MediaThumbnailQueue';
import { notifyMediaMoved } from '../../../services/sync/mediaSyncHooks';
import { BaseHandler } from '../../BaseHandler';
import type { HandlerEntry } from '../../handlerEntry';
import { MAIN_WINDOW_ONLY } from '../../handlerEntry';
import { pushTo } from '../../pushTo';
import type { IpcDependencies } from '../../setup/dependencies';

// The first filter holds the packages too, so that someone who never changes it can still pick one.
const OPEN_DIALOG: OpenDialogOptions = {
  properties: ['openFile', 'multiSelections'],
  filters: [
    { name: 'Media', extensions: [...MEDIA_EXTENSIONS, ...PACKAGE_EXTENSIONS] },
    { name: 'Orvane packages', extensions: [...PACKAGE_EXTENSIONS] },
  ],
};

interface MediaHandlerDependencies extends Pick<IpcDependencies, 'shell' | 'getMainWindow'> {
  library: MediaLibrary;
  importer: MediaImportService;
  /** This launch carried the library to a new layout, before any window could be told. */
  migrated: boolean;
}

export class MediaHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  private readonly listing: MediaListingService;
  private readonly changes: MediaItemMutationService;
  private readonly files: MediaFileAccessService;
  private resetNoticeOwed: boolean;

  constructor(private readonly deps: MediaHandlerDependencies) {
    super();

    // The queue is made first because the listing feeds jobs into it. Its callback uses
    // this.changes, which is assigned further down, so it must not run before the constructor has
    // finished.
    const thumbnails = new MediaThumbnailQueue((mediaId) => this.publishThumb(mediaId));
    this.listing = new MediaListingService(deps.library, (job) => thumbnails.enqueue(job));
    this.changes = new MediaItemMutationService(deps.library);
    // File access gets the folder that holds the library root, not the root itself: a root of
    // /data/media gives /data. Passing the root instead would shift the base folder by one level.
    this.files = new MediaFileAccessService(dirname(deps.library.root), deps.shell.desktop);
    this.resetNoticeOwed = deps.migrated;
  }

  getName(): string {
    return 'MediaHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { changes, files, listing } = this;
    const { importer, shell } = this.deps;
    // Loosens the class-wide main-window rule for the two channels that take it, the media list
    // and the open dialog. Other channels keep the stricter default.
    const anyOwnPage = { mainWindowOnly: false };

    return [
      this.wrapHandler(channels.listMedia, () => listing.list(), anyOwnPage),
      this.wrapHandler(
        channels.openFileDialog,
        // Over no window: the operator must be able to go on with the slides meanwhile.
        () => shell.dialogs.showOpenDialog(null, OPEN_DIALOG),
        anyOwnPage,
      ),
      this.wrapHandler(channels.importMedia, (_, path) => importer.importFromPath(path)),
      this.handle(channels.revealInFolder, (_, relPath) => files.reveal(relPath)),
      this.wrapHandler(channels.getThumbUrl, (_, relPath) => files.getThumbUrl(relPath)),
      this.wrapHandler(channels.createBlobUrl, (_, relPath) => files.getBlobData(relPath)),
      this.wrapHandler(channels.preloadChunk, (_, relPath, size) => files.preloadChunk(relPath, size)),
      this.wrapHandler(channels.getCacheStats, () => files.firstChunks.getStats()),
      this.wrapHandler(channels.searchForFile, (_, relPath) => files.searchForFile(relPath)),
      this.wrapHandler(channels.checkFileExists, (_, relPath) => this.checkFileExists(relPath)),
      this.wrapHandler(channels.deleteMedia, (_, id) => this.deleteMediaItem(id)),
      this.wrapHandler(channels.consumeLibraryResetNotice, () => this.consumeResetNotice()),
      this.wrapHandler(channels.updateMediaDisplaySettings, (_, id, settings) =>
        changes.updateDisplaySettings(id, settings),
      ),
      this.wrapHandler(channels.saveVideoThumb, (_, id, dataUrl) => changes.saveVideoThumb(id, dataUrl)),
    ];
  }

  /**
   * Public, so code that holds this handler deletes through the same path as the page's channel.
   */
  deleteMediaItem(mediaId: string): Promise<boolean> {
    return this.changes.deleteMedia(mediaId);
  }

  /** Applies another computer's change, and tells the page of the fields that reached the disk. */
  async applyCloudMeta(mediaId: string, patch: Omit<MediaMetaChange, 'mediaId'>): Promise<void> {
    const written = await this.changes.applyCloudMeta(mediaId, patch);

    // An empty result means no field was written, so the page is not told. If a patch has two
    // fields and only one was written, the push holds the mediaId and that one field, not the
    // whole patch.
    if (Object.keys(written).length > 0) {
      pushTo(this.deps.getMainWindow(), channels.onMetaChanged, { mediaId, ...written });
    }
  }

  private async checkFileExists(relPath: string): Promise<boolean> {
    const exists = await this.files.checkFileExists(relPath);
    // A missing file is also reported to the sync side, before the page gets its false. Asking
    // whether a file exists can therefore set off more than a lookup.
    if (!exists) notifyMediaMoved();
    return exists;
  }

  private publishThumb(mediaId: string): void {
    // Recording comes first because it yields the path that the page is sent. The push goes out
    // only once the change has been handed to the mutation service.
    const thumbRelPath = this.changes.recordThumb(mediaId);
    pushTo(this.deps.getMainWindow(), channels.onThumbnailReady, { mediaId, thumbRelPath });
  }

  private consumeResetNotice(): boolean {
    // The value is copied before it is cleared, so after a migration the first call gives true and
    // later ones false. The flag lives in memory and starts from the migrated value at each
    // launch, so a page that reloads is not shown the notice twice.
    const owed = this.resetNoticeOwed;
    this.resetNoticeOwed = false;
    return owed;
  }
}
