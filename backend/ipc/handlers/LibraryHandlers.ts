/*
 * Serves the page's calls to read and change the song and slide libraries. Both handlers answer
 * their own read channel and share one set of write handlers, which differ only in the kind, the
 * channels and the library handed in. Upserts and single removals announce the change to sync
 * after the library call returns, so a write that throws is not announced.
 */
import type { LibraryTable } from '@backend/db/libraryDb/LibraryTable';
import type { LibraryRecord } from '@backend/db/libraryDb/libraryRecords';
import type { SlideLibrary } from '@backend/services/library/SlideLibrary';
import type { SongLibrary } from '@backend/services/library/SongLibrary';
import { notifyLibraryItemChanged, notifyLibraryItemDeleted } from '@backend/services/sync/libraryChanges';
import { type LibraryChannels, slideLibraryChannels, songLibraryChannels } from '@shared/bridge/library';
import { asSaved } from '@shared/sync/cloudVersion';
import { BaseHandler } from '../BaseHandler';
import type { HandlerEntry } from '../handlerEntry';
import { MAIN_WINDOW_ONLY } from '../handlerEntry';

abstract class LibraryHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  protected writeHandlers<Item extends LibraryRecord>(
    kind: 'song' | 'slide',
    channels: LibraryChannels<Item>,
    library: LibraryTable<Item>,
  ): HandlerEntry[] {
    return [
      this.wrapHandler(channels.upsert, (_event, record) => {
        // The stored record is read before the write replaces it, because asSaved works from both
        // the stored and the incoming one.
        library.upsert(asSaved(library.getById(record.id), record));
        notifyLibraryItemChanged(kind, record.id);
        return this.success();
      }),

      this.wrapHandler(channels.bulkUpsert, (_event, records) => {
        // Every stored record is looked up before the batch is written. Two entries with the same
        // id are therefore both matched against the record from before the call, not against each
        // other.
        const count = library.bulkUpsert(
          records.map((record) => asSaved(library.getById(record.id), record)),
        );
        for (const { id } of records) notifyLibraryItemChanged(kind, id);
        return this.success({ count });
      }),

      this.wrapHandler(channels.remove, (_event, id) => {
        const deleted = library.remove(id);
        // An id the library did not delete is still answered as a success, with deleted false, but
        // sync hears nothing of it.
        if (deleted) notifyLibraryItemDeleted(kind, id);
        return this.success({ deleted });
      }),

      this.wrapHandler(channels.clearAll, () => {
        library.clearAll();
        return this.success();
      }),
    ];
  }
}

export class SongLibraryHandler extends LibraryHandler {
  constructor(readonly library: SongLibrary) {
    super();
  }

  getName(): string {
    return 'SongLibraryHandler';
  }

  getHandlers(): HandlerEntry[] {
    return [
      this.wrapHandler(songLibraryChannels.getAll, () => this.success({ songs: this.library.getAll() })),
      ...this.writeHandlers('song', songLibraryChannels, this.library),
    ];
  }
}

export class SlideLibraryHandler extends LibraryHandler {
  constructor(readonly library: SlideLibrary) {
    super();
  }

  getName(): string {
    return 'SlideLibraryHandler';
  }

  getHandlers(): HandlerEntry[] {
    return [
      this.wrapHandler(slideLibraryChannels.getAll, () => this.success({ slides: this.library.getAll() })),
      ...this.writeHandlers('slide', slideLibraryChannels, this.library),
    ];
  }
}
