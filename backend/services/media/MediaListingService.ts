import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { createLogger } from '@backend/utils/logger';
import { CURRENT_THUMB_FILENAME, libraryRelPath } from '@shared/media/libraryLayout';
import type { MediaItem } from '@shared/media/mediaItem';
import { errorCode, errorFields } from '@shared/utils/errorName';
import { listItemFolders } from './item/itemFolders';
import { rowsById, walkLibrary } from './libraryWalk';
import { type MediaIndexRow, mediaIndexRowToItem } from './mediaIndex/indexRecords';
import { withMediaIndex } from './mediaIndex/MediaIndex';
import type { MediaLibrary } from './mediaLibrary';
import type { ThumbnailJob } from './thumbnails/MediaThumbnailQueue';
import { isValidThumbFile } from './thumbnails/thumbFiles';

type Rows = ReadonlyMap<string, MediaIndexRow>;

/** Between two such runs, the main process serves whatever else is waiting. */
const ROWS_CHECKED_AT_ONCE = 100;

const log = createLogger('MediaLibrary');

/** Earlier builds stored paths of other forms. A walk rewrites them. */
function isOwnFile(id: string, relPath: string): boolean {
  return relPath === libraryRelPath(id, relPath.replace(/^.*[/\\]/, ''));
}

function idsChangedBetween(before: Rows, after: Rows): Set<string> {
  const ids = [...before.keys(), ...after.keys()];

  return new Set(ids.filter((id) => !isDeepStrictEqual(before.get(id), after.get(id))));
}

/**
 * Answers from the index while it provably matches the folders. Otherwise it walks them, which is also how
 * the index learns of what happened behind its back: the trash, a restore, an edit by hand.
 */
export class MediaListingService {
  constructor(
    private readonly library: MediaLibrary,
    private readonly enqueueThumbnail: (job: ThumbnailJob) => void,
  ) {}

  async list(): Promise<MediaItem[]> {
    // Rows before folders: whatever is imported from here on then shows as a change that the walk must spare.
    const rows = this.readIndexRows();

    const ids = await listItemFolders(this.library.root).catch((error: unknown) => {
      if (errorCode(error) !== 'ENOENT') throw error;
    });
    if (!ids) return [];

    const items = (rows && (await this.itemsFromIndex(ids, rows))) ?? (await this.itemsFromDisk(ids, rows));
    log.debug('Listed media items', { count: items.length });
    return items;
  }

  private readIndexRows(): Rows | undefined {
    try {
      return this.library.index ? rowsById(this.library.index.getAll()) : undefined;
    } catch (error) {
      log.warn('[MediaHandler] Media index read failed; falling back to disk walk', errorFields(error));
      return undefined;
    }
  }

  private async itemsFromIndex(ids: string[], rows: Rows): Promise<MediaItem[] | null> {
    const matched = ids.flatMap((id) => rows.get(id) ?? []);
    if (matched.length !== ids.length || rows.size !== ids.length) return null;

    for (const [place, row] of matched.entries()) {
      if (place % ROWS_CHECKED_AT_ONCE === 0) await setImmediate();
      if (!this.stillHolds(row)) return null;
    }
    return matched.map(mediaIndexRowToItem);
  }

  private stillHolds(row: MediaIndexRow): boolean {
    const { id, type, broken, relPath, thumbRelPath, proxyRelPath } = row;
    if (![relPath, thumbRelPath, proxyRelPath].every((path) => !path || isOwnFile(id, path))) return false;
    if (broken) return true;
    // A row from before the index held the sound's format.
    if (row.videoCodec && row.audioCodec === null) return false;

    // A video has no thumbnail until the page has taken its poster frame.
    if (!thumbRelPath) return type === 'video';

    return (
      thumbRelPath === libraryRelPath(id, CURRENT_THUMB_FILENAME) &&
      isValidThumbFile(join(this.library.root, id, CURRENT_THUMB_FILENAME))
    );
  }

  private async itemsFromDisk(ids: string[], rows: Rows = new Map()): Promise<MediaItem[]> {
    const walked = await walkLibrary(this.library.root, ids, rows);
    const entries = walked.map(({ entry }) => entry);

    for (const { info, entry } of walked) {
      if (info?.type === 'photo' && !entry.thumbRelPath) this.enqueueThumbnail(info);
    }

    withMediaIndex(this.library.index, 'reconcile', (index) => {
      index.reconcile(entries, idsChangedBetween(rows, rowsById(index.getAll())));
    });

    return entries.map(mediaIndexRowToItem);
  }
}
