import { randomUUID } from 'node:crypto';
import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import type { SlideLibrary } from '@backend/services/library/SlideLibrary';
import type { SongLibrary } from '@backend/services/library/SongLibrary';
import type { LibraryBodyKind } from '@cloud/sync/limits';
import { presetStore } from './presetStore';
import { recordStore } from './recordStore';
import { toStoredDeck, toStoredSong } from './storedRecords';

/** An item as its own store holds it. */
export interface LocalItem {
  title: string;
  data: Record<string, unknown>;
}

/** `staged`: deleted, while Undo is on offer. `gone`: nowhere, or only as a file that cannot be read. */
type Whereabouts = 'live' | 'staged' | 'deleted' | 'gone';

type WriteResult =
  /** With the canonical hash of the record as it is now stored. */
  | { status: 'written'; contentHash: string }
  /** The item has changed since the caller looked. Nothing was written. */
  | { status: 'outdated' }
  /** The item does not take part in sync. */
  | { status: 'refused' };

/**
 * What library sync may do with one kind of item. None of this tells sync of a change: only what an operator does
 * goes up.
 */
export interface LibraryStore {
  listLocalIds(): string[];
  whereIs(localId: string): Whereabouts;
  /** The live item. */
  readLocal(localId: string): LocalItem | null;
  /** One that is live, staged or in Recently Deleted. */
  readInAnyState(localId: string): LocalItem | null;
  /** The id that an item of the cloud gets here: the one with which it was made, where that is free. */
  newLocalId(body: string): string;
  /** Writes a canonical body, if `isCurrent` still says so when the store gets to it. */
  writeLocal(localId: string, body: string, title: string, isCurrent: () => boolean): Promise<WriteResult>;
  /** Stores the item once more, exactly as it is here, under another id and title. False when there is none. */
  copyLocal(localId: string, copyId: string, title: string): Promise<boolean>;
  /** Moves the item to Recently Deleted. */
  removeLocal(localId: string): Promise<void>;
  restoreLocal(localId: string): Promise<void>;
}

/** The engine's only door to the songs, decks and presets. */
export interface LibraryStoreAccess {
  newLocalId(): string;
  /** Throws when the store of that kind did not open. */
  of(kind: LibraryBodyKind): LibraryStore;
}

interface StoreOwners {
  getSongLibrary(): SongLibrary | null;
  getSlideLibrary(): SlideLibrary | null;
  getPresetDb(): UnifiedPresetDatabase | null;
  /** A changed design makes the pictures that were drawn from it wrong. */
  invalidateContentVariants(presetId: string): Promise<unknown>;
}

class StoreUnavailableError extends Error {
  override readonly name = 'StoreUnavailableError';

  constructor(kind: LibraryBodyKind) {
    super(`library store for ${kind} is unavailable`);
  }
}

export function createLibraryStoreAccess(owners: StoreOwners): LibraryStoreAccess {
  const open = (kind: LibraryBodyKind): LibraryStore | null => {
    const [songs, slides, presets] = [
      owners.getSongLibrary(),
      owners.getSlideLibrary(),
      owners.getPresetDb(),
    ];
    if (kind === 'song') return songs && recordStore('song', songs, toStoredSong);
    if (kind === 'slide') return slides && recordStore('slide', slides, toStoredDeck);
    return presets && presetStore(presets, owners.invalidateContentVariants);
  };

  return {
    newLocalId: randomUUID,
    of(kind) {
      const store = open(kind);
      if (!store) throw new StoreUnavailableError(kind);
      return store;
    },
  };
}
