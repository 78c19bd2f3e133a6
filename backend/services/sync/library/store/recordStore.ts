/*
 * Maps what sync asks for onto a table of records and its trash, for songs and decks alike. A
 * pulled body is parsed, merged by toStored with the live record, hashed and upserted with that
 * hash as cloudVersion. Removals and restores go through the trash and throw when it reports a
 * failure.
 */
import { randomUUID } from 'node:crypto';
import type { LibraryTable } from '@backend/db/libraryDb/LibraryTable';
import type { LibraryRecord } from '@backend/db/libraryDb/libraryRecords';
import { noteSharedId } from '@shared/sync/sharedId';
import type { TrashResult } from '@shared/trash/trashTypes';
import { isRecord } from '@shared/utils/isRecord';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import { canonicalizeLibraryItem } from '../body/canonicalizeLibraryItem';
import type { LibraryStore, LocalItem } from './LibraryStoreAccess';

/** Songs and slide decks, each a table of records. */
export function recordStore<Item extends LibraryRecord>(
  kind: 'song' | 'slide',
  library: LibraryTable<Item>,
  /** A pulled record as this computer stores it: its own facts about the item stay. */
  toStored: (pulled: Item, existing: Item | null) => Item,
): LibraryStore {
  const { trash } = library;

  return {
    listLocalIds: () => library.getIds(),
    whereIs: (localId) => trash.stateOf(localId) ?? 'gone',
    readLocal: (localId) => toLocalItem(library.getById(localId)),
    readInAnyState: (localId) => toLocalItem(library.getByIdInAnyState(localId)),

    newLocalId(body) {
      const id = parseJsonRecord(body)?.id;
      // An id that the trash knows in any state is taken, even by a deleted item, so a random one
      // is used.
      return typeof id === 'string' && id !== '' && trash.stateOf(id) === null ? id : randomUUID();
    },

    async writeLocal(localId, body, title, isCurrent) {
      const pulled = parseJsonRecord<Item>(body);
      if (!pulled) return { status: 'refused' };
      // Nothing is awaited between this check and the upsert, so no save in this process can slip
      // in between.
      if (!isCurrent()) return { status: 'outdated' };

      const shared = noteSharedId(localId, pulled.id);
      // The local id and the title come after the merged record, so they replace those of the
      // body.
      const record = { ...toStored(pulled, library.getById(localId)), id: localId, ...shared, title };
      const { contentHash } = canonicalizeLibraryItem(kind, record);
      library.upsert({ ...record, cloudVersion: contentHash });
      return { status: 'written', contentHash };
    },

    async copyLocal(localId, copyId, title) {
      const original = library.getById(localId);
      if (!original) return false;

      // The copy must not pass for the original's cloud item, so both links to it are cleared.
      library.upsert({ ...original, id: copyId, title, sharedId: undefined, cloudVersion: undefined });
      return true;
    },

    async removeLocal(localId) {
      // Staging is the Undo stage; graduating at once moves the item on to Recently Deleted.
      trash.stage([localId]);
      assertMoved(trash.graduate([localId]));
    },

    async restoreLocal(localId) {
      assertMoved(trash.restore([localId]));
    },
  };
}

function toLocalItem(record: LibraryRecord | null): LocalItem | null {
  return isRecord(record) ? { title: record.title ?? '', data: record } : null;
}

/**
 * Turns a reported failure into a rejection, which undoRefusedDeletes catches and logs for each
 * item.
 */
function assertMoved({ failed }: TrashResult): void {
  if (failed.length > 0) throw new Error('The item could not be moved in or out of Recently Deleted');
}
