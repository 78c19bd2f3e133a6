/*
 * Runs BibleDatabase over a temporary folder with one damaged file and one small Bible, and checks
 * which translations are offered, which verses an address covers, and how typed text is searched.
 */
import { join } from 'node:path';
import { overwriteWithJunk } from '@backend/db/testing/damage';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, it, onTestFinished } from 'vitest';
import { BibleDatabase } from './BibleDatabase';
import { writeBibleFile } from './writeBibleFile';

function openBibles() {
  const folder = tempFolder();
  // Must neither stop the King James file from opening nor appear among the versions.
  overwriteWithJunk(join(folder, 'AAA.sqlite'));
  // The books are stored under "I John" but asked for as "1 John", so each lookup also tests the
  // change of numerals.
  writeBibleFile(join(folder, 'kjv.sqlite'), { name: 'King James' }, [
    { book: 'I John', chapter: 1, verse: 1, text: 'Love is of God' },
    { book: 'I John', chapter: 1, verse: 2, text: "Keep God's word, and do not fear" },
    { book: 'I John', chapter: 2, verse: 1, text: 'We know and believe that God is love' },
    { book: 'I John', chapter: 2, verse: 2, text: 'Él es la luz' },
    { book: 'I John', chapter: 3, verse: 1, text: 'Put on the whole armour of our Saviour' },
  ]);

  const bibles = new BibleDatabase(folder);
  onTestFinished(() => bibles.close());
  return bibles;
}

const places = (verses: { chapter: number; verse: number }[]) =>
  verses.map(({ chapter, verse }) => `${chapter}:${verse}`);

it('offers the files that open, beside one that does not', () => {
  expect(openBibles().getVersions()).toEqual([{ code: 'KJV', name: 'King James' }]);
});

// An end past the chapter stops at its last verse, and an address without verses takes whole
// chapters.
it.each([
  [{ chapter: 1 }, ['1:1', '1:2']],
  [{ chapter: 1, verseStart: 1 }, ['1:1']],
  [{ chapter: 1, verseStart: 2, verseEnd: 99 }, ['1:2']],
  [{ chapter: 1, verseStart: 2, endChapter: 2, verseEnd: 1 }, ['1:2', '2:1']],
  [{ chapter: 1, endChapter: 2 }, ['1:1', '1:2', '2:1', '2:2']],
  [{ chapter: 99 }, []],
])('reads the passage %j under either numeral', (position, expected) => {
  expect(places(openBibles().lookupPassage({ book: '1 John', ...position }))).toEqual(expected);
});

// The last word may be unfinished, as in "lov". Verse 2:1 has the phrase and so precedes 1:1,
// which only has the words.
it.each([
  ['god is lov', ['2:1', '1:1']],
  ["God's", ['1:2']],
  ['AND do NOT "fear', ['1:2']],
  ['text: (el OR *', []],
  ['el es', ['2:2']],
  ['whole armor', ['3:1']],
  ['savior armour', ['3:1']],
  ['"" -^', []],
])('takes "%s" as plain words', (query, expected) => {
  expect(places(openBibles().search(query, 10))).toEqual(expected);
});
