import type { BibleVerse } from '@shared/bible/translation';
import { LRUCache } from 'lru-cache';
import { getMemoryBudgets } from '@/services/playback/budget/memoryBudgets';
import { useBibleStore } from '@/stores/bible/bibleStore';

const BYTES_PER_CHARACTER = 2;
const BYTES_PER_RECORD = 64;

/** By the catalogue they were found in: a translation that is installed or replaced brings a new one. */
const caches = new WeakMap<object, LRUCache<string, BibleVerse[]>>();

const bytesOf = (verses: readonly BibleVerse[]) =>
  verses.reduce(
    (sum, { text }) => sum + BYTES_PER_RECORD + text.length * BYTES_PER_CHARACTER,
    BYTES_PER_RECORD,
  );

/** A word search holds up the main process, which also serves video, so one that is typed again is not run again. */
export async function cachedVerseSearch(
  key: string,
  search: () => Promise<BibleVerse[]>,
): Promise<BibleVerse[]> {
  const { translations } = useBibleStore.getState();
  const cache =
    caches.get(translations) ??
    new LRUCache<string, BibleVerse[]>({
      maxSize: getMemoryBudgets().verseSearchMaxMB * 2 ** 20,
      sizeCalculation: bytesOf,
    });
  caches.set(translations, cache);

  const verses = cache.get(key) ?? (await search());
  cache.set(key, verses);
  return verses;
}
