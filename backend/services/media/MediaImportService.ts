import { stat } from 'node:fs/promises';
import { basename, dirname, join, parse, resolve } from 'node:path';
import { pathExists } from '@backend/utils/files/pathExists';
import { createLogger } from '@backend/utils/logger';
import { extOf } from '@shared/media/extensions';
import { SOURCE_GONE_MESSAGE, SOURCE_UNREADABLE_MESSAGE } from '@shared/media/importMessages';
import {
  type ManifestPart,
  type MediaItemManifest,
  type MediaOrigin,
  placeholderVideoInfo,
} from '@shared/media/manifest';
import { isMediaIdHex } from '@shared/media/mediaIdHex';
import type { MediaItem, MediaType } from '@shared/media/mediaItem';
import { isStoreOrigin } from '@shared/media/mediaOrigin';
import { errorCode, errorFields } from '@shared/utils/errorName';
import { createKeyedQueue } from '@shared/utils/keyedQueue';
import { notifyMediaChosen, notifyMediaImported } from '../sync/mediaSyncHooks';
import { normalizeImage } from './imageNormalize/normalizeImage';
import { hashFileMediaId } from './item/hashFileSha256';
import { indexEntryOf } from './item/indexEntryOf';
import { indexNewItem } from './item/indexNewItem';
import { findMediaItemInfo, type MediaItemInfo } from './item/mediaItemInfo';
import { readManifestIfPresent } from './item/mediaPackage';
import { type MasterSource, publishMaster } from './item/publishMaster';
import { mediaTypeForExt } from './mediaImportTypeDecision';
import { mediaIndexRowToItem } from './mediaIndex/indexRecords';
import { withMediaIndex } from './mediaIndex/MediaIndex';
import type { MediaLibrary } from './mediaLibrary';
import { retagStoreItemToSample } from './startup/sampleOrigin';

type ImportSource = MasterSource & { type: MediaType; name: string };

/** Another program keeps the file to itself, or a cloud drive shows it without having its bytes here. */
const UNREADABLE = /^(EBUSY|EIO|ETIMEDOUT|UNKNOWN|Unknown system error)/;

const log = createLogger('MediaImport');

async function resolveImportSource(path: string): Promise<ImportSource> {
  const ext = extOf(path);
  const type = mediaTypeForExt(ext);
  if (type === 'video') return { type, name: basename(path), ext, path };

  const photo = await normalizeImage(path, ext);
  return { type, name: `${parse(path).name}.${photo.ext}`, ext: photo.ext, bytes: photo.buffer };
}

/**
 * A master in a copy of the library folder beside the real one, as the search for a lost file finds it. Once
 * normalised, its bytes no longer give its id, so that is taken from its folder.
 */
async function findCopiedItem(path: string, libraryRoot: string) {
  const id = basename(dirname(path));
  if (!isMediaIdHex(id) || resolve(path, '../../..') !== dirname(libraryRoot)) return null;

  const manifest = await readManifestIfPresent(dirname(path));
  return manifest?.parts.master.file === basename(path) ? { id, manifest } : null;
}

/** A previous manifest means that a broken item is being relinked: what the operator set on it stays. */
function manifestFor(
  source: ImportSource,
  origin: MediaOrigin | undefined,
  master: ManifestPart,
  previous: MediaItemManifest | undefined,
): MediaItemManifest {
  const video = placeholderVideoInfo('pending');
  video.normalize.fpsChoice = previous?.video?.normalize.fpsChoice ?? null;

  return {
    ...(previous ?? { schemaVersion: 1, origin }),
    name: previous?.name || source.name,
    parts: { master },
    video: source.type === 'video' ? video : undefined,
  };
}

/** The one write path of every plain import. It does not check who asks; its callers do. */
export class MediaImportService {
  private readonly inTurn = createKeyedQueue();

  constructor(private readonly library: MediaLibrary) {}

  /** Answers the item that the library already has for the same bytes, when there is one. */
  async importFromPath(path: string, origin?: Exclude<MediaOrigin, 'user'>): Promise<MediaItem> {
    try {
      if (!(await stat(path)).isFile()) throw new Error('Invalid file path');
      return await this.importFile(path, origin);
    } catch (error) {
      // A stick that is pulled out ends a copy in one of many ways.
      if (!(await pathExists(path))) throw new Error(SOURCE_GONE_MESSAGE, { cause: error });
      throw UNREADABLE.test(errorCode(error))
        ? new Error(SOURCE_UNREADABLE_MESSAGE, { cause: error })
        : error;
    }
  }

  private async importFile(path: string, origin?: Exclude<MediaOrigin, 'user'>): Promise<MediaItem> {
    const copied = await findCopiedItem(path, this.library.root);

    // Of the file as the operator chose it, so that it finds its item again whatever normalising makes of it.
    const id = copied?.id ?? (await hashFileMediaId(path));

    return this.inTurn(id, async () => {
      notifyMediaChosen(id);
      const existing = await findMediaItemInfo(join(this.library.root, id), id);
      if (existing?.manifest) return this.answerExisting(existing, origin);

      const source = await resolveImportSource(path);
      const wouldBeSecondMaster = existing && existing.originalFile !== `original.${source.ext}`;

      return wouldBeSecondMaster
        ? this.answerExisting(existing, origin)
        : this.writeItem(id, source, origin, copied?.manifest);
    });
  }

  private async writeItem(
    id: string,
    source: ImportSource,
    origin?: MediaOrigin,
    copied?: MediaItemManifest,
  ): Promise<MediaItem> {
    const itemDir = join(this.library.root, id);
    await publishMaster(itemDir, source, (master, previous) =>
      manifestFor(source, origin, master, previous ?? copied),
    ).catch((error: unknown) => {
      log.error('[MediaHandler] import - atomic write failed:', errorFields(error));
      throw error;
    });

    // The row of a relinked item describes the master that was lost; only its date is worth keeping.
    const addedAt = withMediaIndex(this.library.index, 'read', (index) => index.get(id)?.addedAt);
    const item = await indexNewItem(this.library, id, addedAt);

    notifyMediaImported(id);
    return item;
  }

  private async answerExisting(info: MediaItemInfo, origin?: MediaOrigin): Promise<MediaItem> {
    const entry = await indexEntryOf(info);
    if (origin === 'sample' && isStoreOrigin(info.origin) && (await this.retag(info.id)))
      entry.origin = origin;

    withMediaIndex(this.library.index, 'upsert', (index) => index.upsert(entry));
    return mediaIndexRowToItem(entry);
  }

  private retag(id: string): Promise<boolean> {
    return retagStoreItemToSample(this.library, id).catch((error: unknown) => {
      log.warn('[MediaHandler] import - sample retag failed', { code: errorCode(error) });
      return false;
    });
  }
}
