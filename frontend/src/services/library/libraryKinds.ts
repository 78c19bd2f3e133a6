/*
 * Gives each library kind the same small set of operations on the page's own list, so that the
 * delete flow need not know which store or client holds the items. Names are looked up before a
 * removal, and a restore reloads from the library.
 */
import type { LibraryKind } from '@shared/trash/trashTypes';
import { countOf } from '@shared/utils/countOf';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useUnifiedStore } from '@/stores/unifiedStore';

interface LocalList {
  /**
   * Singular; countOf forms the plural.
   */
  noun: string;
  /**
   * Undefined for an unknown id, for which subjectOf shows a count instead.
   */
  nameOf(id: string): string | undefined;
  /** Takes items off the page's list, and writes nothing. */
  removeLocal(ids: readonly string[]): void;
  /** Picks up whatever has come back to the library. */
  restoreLocal(): Promise<void>;
}

/**
 * Callers reach the functions through this object at each call, which is what lets a test spy on
 * them.
 */
export const LOCAL_LISTS: Record<LibraryKind, LocalList> = {
  media: {
    noun: 'item',
    nameOf: (id) => useUnifiedStore.getState().media.getMediaById(id)?.name,
    removeLocal: (ids) => useUnifiedStore.getState().media.removeMultipleMedia(ids),
    restoreLocal: () => useUnifiedStore.getState().media.loadFromDisk(),
  },
  slide: {
    noun: 'slide',
    nameOf: (id) => SlideLibraryClient.getAll().find((deck) => deck.id === id)?.title,
    removeLocal: (ids) => SlideLibraryClient.forget(ids),
    restoreLocal: () => SlideLibraryClient.refresh(),
  },
  song: {
    noun: 'song',
    nameOf: (id) => SongLibraryClient.getSong(id)?.title,
    removeLocal: (ids) => SongLibraryClient.forget(ids),
    restoreLocal: () => SongLibraryClient.refresh(),
  },
};

/** "3 songs"; without a kind, "3 items". */
export function countPhrase(kind: LibraryKind | undefined, count: number): string {
  return countOf(count, kind ? LOCAL_LISTS[kind].noun : 'item');
}
