import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { removeFolderWithRetry } from '@backend/utils/files/renameWithRetry';
import { createLogger } from '@backend/utils/logger';
import type { DisplaySettingsUpdate, MediaMetaChange } from '@shared/bridge/media';
import { type MediaDisplaySettings, validDisplaySettings } from '@shared/media/displaySettings';
import { CURRENT_THUMB_FILENAME, libraryRelPath } from '@shared/media/libraryLayout';
import { isStoreOrigin } from '@shared/media/mediaOrigin';
import { errorFields } from '@shared/utils/errorName';
import { notifyMediaDisplayChanged, notifyMediaLost, notifyMediaThumbReady } from '../sync/mediaSyncHooks';
import { isItemFolderGone, isSafeMediaId, resolveContainedItemDir } from './item/itemFolders';
import { readMediaItemInfo } from './item/mediaItemInfo';
import { ensureManifest, setDisplay, setName } from './item/mediaPackage';
import { replaceItemFile } from './item/replaceItemFile';
import { withMediaIndex } from './mediaIndex/MediaIndex';
import type { MediaLibrary } from './mediaLibrary';
import { decodeWebpThumbDataUrl, removeSupersededThumbs } from './thumbnails/thumbFiles';

const log = createLogger('MediaItemChanges');

/** Its message names no path, so it may be logged. */
class Refusal extends Error {}

/** Gives an item without a manifest one, so that a change is never a write to nowhere. */
async function manifestOf(itemDir: string, id: string) {
  const info = await readMediaItemInfo(itemDir, id);
  if (!info) throw new Refusal(`no original file found: ${id}`);

  const { size } = await stat(info.originalPath);
  return ensureManifest(itemDir, { name: info.name, masterFile: info.originalFile, bytes: size });
}

/** Changes to one existing item. Nothing here throws: a refusal or a failure is logged and answered false or null. */
export class MediaItemMutationService {
  constructor(private readonly library: MediaLibrary) {}

  async updateDisplaySettings(id: string, settings: DisplaySettingsUpdate): Promise<boolean> {
    const written = await this.writeDisplaySettings(id, settings);
    if (written) notifyMediaDisplayChanged(id, { onlyIfUnset: settings.source === 'legacy-promotion' });

    return written;
  }

  /** Applies a change from the cloud without echoing it back, and answers the fields that were really written. */
  async applyCloudMeta(
    id: string,
    patch: Omit<MediaMetaChange, 'mediaId'>,
  ): Promise<Omit<MediaMetaChange, 'mediaId'>> {
    const display = validDisplaySettings(patch);
    const displayWritten = Object.keys(display).length > 0 && (await this.writeDisplaySettings(id, display));
    const nameWritten = patch.name ? await this.writeName(id, patch.name) : false;

    return { ...(displayWritten && display), ...(nameWritten && { name: patch.name }) };
  }

  /** Keeps a poster frame that the page took, and answers the thumbnail's path. */
  async saveVideoThumb(id: string, dataUrl: string): Promise<string | null> {
    const saved = await this.change('saveVideoThumb', id, async (itemDir) => {
      const webp = decodeWebpThumbDataUrl(dataUrl);
      if (!webp) throw new Refusal('rejected implausible thumbnail payload');

      await replaceItemFile(join(itemDir, CURRENT_THUMB_FILENAME), webp);
      await removeSupersededThumbs(itemDir);
    });

    return saved ? this.recordThumb(id) : null;
  }

  /** Follows every write of an item's thumbnail, and answers its path. */
  recordThumb(id: string): string {
    const thumbRelPath = libraryRelPath(id, CURRENT_THUMB_FILENAME);

    withMediaIndex(this.library.index, 'thumb', (index) => index.setThumb(id, thumbRelPath));
    notifyMediaThumbReady(id);
    return thumbRelPath;
  }

  /**
   * For good, but only from this computer, unless `tellSync` says otherwise. The operator's deletes go through the trash
   * instead.
   */
  async deleteMedia(id: string, tellSync = notifyMediaLost): Promise<boolean> {
    const forget = () => {
      withMediaIndex(this.library.index, 'remove', (index) => index.remove(id));
      tellSync(id);
      log.info(`[MediaHandler] Deleted media item: ${id}`);
    };
    if (await isItemFolderGone(this.library.root, id)) {
      forget();
      return true;
    }

    return this.change('deleteMedia', id, async () => {
      await removeFolderWithRetry(join(this.library.root, id));
      forget();
    });
  }

  private writeDisplaySettings(id: string, settings: MediaDisplaySettings): Promise<boolean> {
    return this.change('writeDisplaySettings', id, async (itemDir) => {
      const display = validDisplaySettings(settings);
      if (Object.keys(display).length === 0)
        throw new Refusal(`no valid settings provided: ${JSON.stringify(settings)}`);

      const { origin } = await manifestOf(itemDir, id);
      if (isStoreOrigin(origin)) throw new Refusal(`refused for store-origin item: ${id}`);

      await setDisplay(itemDir, display);
      withMediaIndex(this.library.index, 'displaySettings', (index) => index.setDisplaySettings(id, display));
    });
  }

  private writeName(id: string, name: string): Promise<boolean> {
    return this.change('writeName', id, async (itemDir) => {
      await manifestOf(itemDir, id);
      await setName(itemDir, name);
      withMediaIndex(this.library.index, 'name', (index) => index.setName(id, name));
    });
  }

  /** Runs `write` once the id is proved to name a folder inside the library. */
  private async change(
    operation: string,
    id: string,
    write: (itemDir: string) => Promise<void>,
  ): Promise<boolean> {
    try {
      if (!isSafeMediaId(id)) throw new Refusal('rejected invalid mediaId');

      const itemDir = await resolveContainedItemDir(this.library.root, id);
      if (!itemDir) throw new Refusal('path traversal blocked');

      await write(itemDir);
      return true;
    } catch (error) {
      if (error instanceof Refusal) log.error(`[MediaHandler] ${operation} - ${error.message}`);
      else {
        const failure = operation === 'deleteMedia' ? 'failed:' : '- write failed:';
        log.error(`[MediaHandler] ${operation} ${failure}`, { id, ...errorFields(error) });
      }

      return false;
    }
  }
}
