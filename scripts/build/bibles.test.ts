/*
 * Builds the King James file in a temporary folder and reads it back through the database class,
 * to check the number of verses, their text and the search.
 */
import { BibleDatabase } from '@backend/services/bible/BibleDatabase';
import { tempFolder } from '@backend/testing/tempFolder';
import { BIBLE_BOOKS } from '@shared/bible/books';
import { expect, it } from 'vitest';
import { buildBibles } from './bibles';

it('builds the whole King James text, clean, under the names of the catalogue', () => {
  const folder = tempFolder();
  buildBibles(folder);
  const bibles = new BibleDatabase(folder);

  const verses = BIBLE_BOOKS.flatMap(({ name, chapters }) =>
    bibles.lookupPassage({ book: name, chapter: 1, endChapter: chapters }),
  );

  expect(verses).toHaveLength(31_102);
  // Finds any paragraph sign or bracket that was left in, and white space at either end.
  expect(verses.filter(({ text }) => /[#[\]]|^\s|\s$/.test(text))).toEqual([]);
  expect(bibles.search('my shepherd', 50)[0]).toMatchObject({ book: 'Psalms', chapter: 23, verse: 1 });
  bibles.close();
});
