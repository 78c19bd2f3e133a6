/*
 * Takes a video encode from its first chunk to an installed file, and keeps the item's manifest,
 * the media index, the page and media sync in step with it. A job starts with begin, is filled by
 * chunk, and ends once, through commitNormalize, abortNormalize or discardRunningJobs, each of
 * which takes it out of the sink. The manifest on disk is written first, and the index and events
 * follow from what it then says. Failed master encodes are counted in the manifest, so the limit
 * on attempts outlasts a restart.
 */
import { removeQuietly } from '@backend/utils/files/removeQuietly';
import { createLogger } from '@backend/utils/logger';
import type { MediaNormalized, MediaProxyReady } from '@shared/bridge/mediaNormalize';
import { extOf } from '@shared/media/extensions';
import { CURRENT_PROXY_FILENAME, libraryRelPath } from '@shared/media/libraryLayout';
import {
  type FpsChoice,
  isSettledNormalizeState,
  type MediaItemManifest,
  type NormalizeState,
  type VideoInfo,
} from '@shared/media/manifest';
import type { MediaItem } from '@shared/media/mediaItem';
import type { NormalizeResult, NormalizeTarget } from '@shared/media/video/normalizeJob';
import { type NormalizeFailReason, toNormalizeFailReason } from '@shared/media/video/normalizeVerification';
import { errorMessage } from '@shared/utils/errorName';
import { notifyMediaImported, notifyMediaProxyReady } from '../../sync/mediaSyncHooks';
import { resolveExistingItemDir } from '../item/itemFolders';
import { readManifest, setNormalizeState, updateVideoInfo } from '../item/mediaPackage';
import { mediaIndexRowToItem } from '../mediaIndex/indexRecords';
import { withMediaIndex } from '../mediaIndex/MediaIndex';
import type { MediaLibrary } from '../mediaLibrary';
import { installMaster, installProxy } from './installOutput';
import { NormalizeSink, type SinkJob } from './NormalizeSink';

/** Across launches. After that the video plays as it is. */
const MAX_ATTEMPTS = 2;

const log = createLogger('VideoNormalize');

interface NormalizeEvents {
  normalized(change: MediaNormalized): void;
  proxyReady(change: MediaProxyReady): void;
}

/**
 * Built from the manifest rather than the index, so it is right even before the index is updated.
 * An item without video details counts as pending.
 */
function describeItem(mediaId: string, { parts, video }: MediaItemManifest): MediaNormalized {
  return {
    mediaId,
    relPath: libraryRelPath(mediaId, parts.master.file),
    ext: extOf(parts.master.file),
    state: video?.normalize.state ?? 'pending',
    proxyRelPath: parts.proxy720 ? libraryRelPath(mediaId, parts.proxy720.file) : null,
  };
}

/** The disk's side of normalising: what the page learned about a video, and the output of its encodes. */
export class VideoNormalizeService {
  /**
   * Holds the running jobs in memory only, so no handle survives a restart.
   */
  private readonly sink = new NormalizeSink();

  constructor(
    private readonly library: MediaLibrary,
    private readonly emit: NormalizeEvents,
  ) {}

  async setVideoInfo(mediaId: string, info: VideoInfo): Promise<MediaItem> {
    // The manifest goes first: if writing it fails, the index is left as it was.
    await updateVideoInfo(await this.itemDir(mediaId), info);
    withMediaIndex(this.library.index, 'videoInfo', (index) => index.setVideoInfo(mediaId, info));

    return this.requireEntry(mediaId);
  }

  /**
   * Neither the index nor the page is told, because the work list reads this choice from the
   * manifest.
   */
  async setFpsChoice(mediaId: string, fpsChoice: FpsChoice): Promise<void> {
    await setNormalizeState(await this.itemDir(mediaId), { fpsChoice });
  }

  async applyNormalizeState(mediaId: string, state: NormalizeState): Promise<MediaItem> {
    this.announceState(mediaId, await setNormalizeState(await this.itemDir(mediaId), { state }));

    return this.requireEntry(mediaId);
  }

  async begin(target: NormalizeTarget): Promise<{ handle: string }> {
    // The page gets only the handle; the paths stay in the sink. This throws while a job of the
    // same item and kind is running, but a master and a proxy may run side by side.
    const { handle } = await this.sink.begin(await this.itemDir(target.mediaId), target);

    return { handle };
  }

  async chunk(handle: string, bytes: Uint8Array, position: number): Promise<void> {
    await this.sink.append(handle, bytes, position);
  }

  async commitNormalize(handle: string, result: NormalizeResult): Promise<MediaNormalized> {
    // Taken before the install starts, so a late chunk or a second commit with this handle fails
    // with 'unknown handle' instead of touching the file. A refused commit therefore needs a new
    // begin.
    const job = this.sink.take(handle);
    if (!job) throw new Error('unknown handle');

    const install = job.kind === 'master' ? installMaster : installProxy;
    const { manifest, supersededPaths } = await install(job, result).catch(async (error: unknown) => {
      const reason = toNormalizeFailReason(errorMessage(error));

      // A failure to record the attempt is only logged, so that the caller still receives the
      // install's own error below.
      await this.fail(job, reason === 'unknown' ? 'commit-refused' : reason).catch(() => {
        log.error('Failed to record the normalize attempt after a refused commit', { mediaId: job.mediaId });
      });
      throw error;
    });

    const change =
      job.kind === 'master'
        ? this.announceMaster(job.mediaId, manifest, result.info)
        : this.announceProxy(job.mediaId, manifest);

    // Last, so that a crash never leaves the index naming a file that is gone.
    await Promise.all(supersededPaths.map(removeQuietly));
    return change;
  }

  async abortNormalize(handle: string, reason: string): Promise<void> {
    // An unknown handle is ignored here, unlike in commitNormalize, so aborting a job that has
    // already ended does no harm.
    const job = this.sink.take(handle);
    if (job) await this.fail(job, toNormalizeFailReason(reason));
  }

  /** For the jobs of a page that is gone. That is not the videos' fault, so no attempt is counted. */
  async discardRunningJobs(): Promise<void> {
    await Promise.all(this.sink.takeAll().map((job) => removeQuietly(job.tempPath)));
  }

  private async fail(job: SinkJob, reason: NormalizeFailReason): Promise<void> {
    const { mediaId, itemDir } = job;
    await removeQuietly(job.tempPath);

    // A lost proxy leaves the normalize state and the attempts alone, since the master is
    // unaffected. The warning is throttled because nothing here limits how often a proxy is tried.
    if (job.kind === 'proxy720') {
      log.throttle('normalize-proxy-abort', 60_000, 'warn', 'Proxy job aborted', { mediaId, reason });
      return;
    }

    const video = (await readManifest(itemDir).catch(() => null))?.video;
    if (!video) {
      log.warn('Normalize failure on an item with no video manifest', { mediaId, reason });
      return;
    }

    // With MAX_ATTEMPTS at 2, a first failure stores attempts 1 and stays 'pending', so the work
    // list offers the video again. A second stores 2 and 'failed'.
    const attempts = video.normalize.attempts + 1;
    const state = attempts >= MAX_ATTEMPTS ? 'failed' : 'pending';
    const manifest = await setNormalizeState(itemDir, { state, failReason: reason, attempts });

    // After an earlier failure the item is still pending, so there is no new state to announce.
    if (state === 'failed') {
      this.announceState(mediaId, manifest);
      log.warn('Video could not be optimized', { mediaId, reason, attempts });
    }
  }

  private announceState(mediaId: string, manifest: MediaItemManifest): void {
    const change = describeItem(mediaId, manifest);

    withMediaIndex(this.library.index, 'normalizeState', (index) =>
      index.setNormalizeState(mediaId, change.state),
    );
    // Sync hears of the item only once its state is settled, since until then the master may still
    // be replaced.
    if (isSettledNormalizeState(change.state)) notifyMediaImported(mediaId);
    this.emit.normalized(change);
  }

  private announceMaster(mediaId: string, manifest: MediaItemManifest, video: VideoInfo): MediaNormalized {
    const change = { ...describeItem(mediaId, manifest), masterReplaced: true as const };
    const { bytes } = manifest.parts.master;

    // The master and the proxy are updated together because recordMaster keeps a proxy only for an
    // edited copy. For other items proxyRelPath is null here, which clears the old one from the
    // index, and the work list then asks for a new proxy.
    withMediaIndex(this.library.index, 'replaceMaster', (index) => {
      index.replaceMaster(mediaId, { ...change, bytes, video, normalizeState: change.state });
      index.setProxy(mediaId, change.proxyRelPath);
    });
    notifyMediaImported(mediaId);
    this.emit.normalized(change);

    return change;
  }

  private announceProxy(mediaId: string, manifest: MediaItemManifest): MediaNormalized {
    // The same name that installProxy has just written into the manifest.
    const proxyRelPath = libraryRelPath(mediaId, CURRENT_PROXY_FILENAME);

    withMediaIndex(this.library.index, 'proxy', (index) => index.setProxy(mediaId, proxyRelPath));
    this.emit.proxyReady({ mediaId, proxyRelPath });
    notifyMediaProxyReady(mediaId);

    return describeItem(mediaId, manifest);
  }

  private itemDir(mediaId: string): Promise<string> {
    return resolveExistingItemDir(this.library.root, mediaId);
  }

  private requireEntry(mediaId: string): MediaItem {
    // The index may be absent as well as lack the row, and both end in the error. By then the
    // callers have already written the manifest, so the error does not mean that nothing was
    // saved.
    const row = this.library.index?.get(mediaId);
    if (!row) throw new Error('Media item is not indexed');

    return mediaIndexRowToItem(row);
  }
}
