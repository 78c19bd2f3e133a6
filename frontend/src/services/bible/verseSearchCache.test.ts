/*
 * Counts the runs of one mock search to show when a cached result is reused.
 */
import { expect, it, vi } from 'vitest';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { cachedVerseSearch } from './verseSearchCache';

it('runs a search again only after it failed or the catalogue changed', async () => {
  const search = vi.fn(async () => [
    { translation: 'KJV', book: 'John', chapter: 11, verse: 35, text: 'Jesus wept.' },
  ]);
  search.mockRejectedValueOnce(new Error('Locked'));

  await expect(cachedVerseSearch('wept', search)).rejects.toThrow('Locked');
  // The left call runs the search and stores its verses; the right one finds them, so the count
  // stops at two.
  expect(await cachedVerseSearch('wept', search)).toEqual(await cachedVerseSearch('wept', search));
  expect(search).toHaveBeenCalledTimes(2);

  // A new array is a new key of the `WeakMap`, whatever it holds.
  useBibleStore.setState({ translations: [] });
  await cachedVerseSearch('wept', search);
  expect(search).toHaveBeenCalledTimes(3);
});
