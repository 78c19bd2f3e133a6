/*
 * Turns the page's requests about video normalization into calls on one VideoNormalizeService, and
 * pushes finished results back to the main window. A job starts with begin, receives its bytes in
 * chunks under a handle, and ends in a commit or an abort. If the page goes away in between, a
 * watch discards the running jobs, since nobody is left to finish them.
 */
import type { MediaLibrary } from '@backend/services/media/mediaLibrary';
import { listNormalizeWork } from '@backend/services/media/videoNormalize/normalizeWorkList';
import { readMediaRange } from '@backend/services/media/videoNormalize/readMediaRange';
import { VideoNormalizeService } from '@backend/services/media/videoNormalize/VideoNormalizeService';
import { mediaNormalizeChannels as channels } from '@shared/bridge/mediaNormalize';
import { BaseHandler } from '../../BaseHandler';
import type { HandlerEntry } from '../../handlerEntry';
import { MAIN_WINDOW_ONLY } from '../../handlerEntry';
import { createPageGoneWatch } from '../../pageGoneWatch';
import { pushTo } from '../../pushTo';
import type { IpcDependencies } from '../../setup/dependencies';

export class MediaNormalizeHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(
    private readonly library: MediaLibrary,
    private readonly getMainWindow: IpcDependencies['getMainWindow'],
    private readonly getServiceMediaIds: () => readonly string[],
  ) {
    super();
  }

  getName(): string {
    return 'MediaNormalizeHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { library, getMainWindow, getServiceMediaIds } = this;

    // Made here and not in the constructor, so each call of getHandlers creates its own service
    // and watch. Handles from one set are meant for the channels of that same set.
    const videos = new VideoNormalizeService(library, {
      normalized: (change) => pushTo(getMainWindow(), channels.onNormalized, change),
      proxyReady: (change) => pushTo(getMainWindow(), channels.onProxyReady, change),
    });
    // Nothing waits for the discard to finish: void marks its promise as deliberately ignored.
    const watchPage = createPageGoneWatch(() => void videos.discardRunningJobs());

    return [
      this.wrapHandler(channels.readRange, (_, relPath, start, end) =>
        readMediaRange(library.root, relPath, start, end),
      ),
      this.wrapHandler(channels.setVideoInfo, (_, id, info) => videos.setVideoInfo(id, info)),
      this.command(channels.setNormalizeFpsChoice, (id, choice) => videos.setFpsChoice(id, choice)),
      this.wrapHandler(channels.setNormalizeState, (_, id, state) => videos.applyNormalizeState(id, state)),
      this.wrapHandler(channels.listNormalizeWork, () => listNormalizeWork(library, getServiceMediaIds)),
      this.wrapHandler(channels.normalizeBegin, (_, target) => {
        // The watch is set before the job begins, so a page that disappears while begin is still
        // at work is noticed. The window is looked up for each job, as it may have changed since
        // the last one.
        watchPage(getMainWindow());
        return videos.begin(target);
      }),
      this.command(channels.normalizeChunk, (handle, bytes, position) =>
        videos.chunk(handle, bytes, position),
      ),
      this.wrapHandler(channels.normalizeCommit, (_, handle, result) =>
        videos.commitNormalize(handle, result),
      ),
      this.command(channels.normalizeAbort, (handle, reason) => videos.abortNormalize(handle, reason)),
    ];
  }
}
