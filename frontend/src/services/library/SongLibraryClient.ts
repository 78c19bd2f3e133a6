/*
 * Holds the page's copy of the songs for lookup by id, with loading and writing left to
 * `LibraryCache`; a failed reply is thrown, since the cache recognises a failed read only by a
 * rejection.
 */
import type { SongData } from '@shared/song/song';
import { LibraryCache } from './LibraryCache';

export const SONGS_CHANGED_EVENT = 'songs-changed';

class SongLibrary extends LibraryCache<SongData> {
  getSong(id: string): SongData | null {
    return this.items.get(id) ?? null;
  }
}

const api = window.songLibraryAPI;

export const SongLibraryClient = new SongLibrary(
  'Song',
  SONGS_CHANGED_EVENT,
  api && {
    upsert: api.upsert,
    async readAll() {
      const reply = await api.getAll();
      if (!reply.ok) throw new Error(reply.error);
      return reply.songs;
    },
  },
);
