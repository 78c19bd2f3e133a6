/*
 * Checks the texts that posts are made from and tested against: song titles freed of additions,
 * verse credits, and the words of library rows. The title cases are tables, one of titles that get
 * shortened and one of titles that must come back exactly as given.
 */
import { describe, expect, it, test } from 'vitest';
import { postSongTitle } from './postSongTitle';
import { allLibraryWords } from './songWords';
import { verseCreditText } from './verseCredit';

describe('a song title in a post', () => {
  // Additions come off one at a time until nothing changes: `Morning Song (Remix) - Copy` loses `-
  // Copy` first, then `(Remix)`.
  it.each([
    'Morning Song (Live)',
    'Morning  Song - Copy',
    'Morning Song Copy 2',
    'Morning Song v2',
    'Morning Song#3',
    'Morning Song (3)',
    'Morning Song - 2',
    'Morning Song (Key of F#m)',
    'Morning Song [Live, Key of Bb]',
    'Morning Song (Live / Acoustic)',
    'Morning Song (feat. Ann & Ben)',
    'Morning Song (Live ft. Ann and Ben)',
    'Morning Song (Live, feat. Ann)',
    'Morning Song - Acoustic and featuring Ann',
    'Morning Song - Radio Edit',
    'Morning Song (Live]',
    'Morning Song - Live (Version 2)',
    'Morning Song (Remix) - Copy',
    '“Morning Song"',
    "'Morning Song' (Live)",
    'Morning Song (conflicted copy - Main Hall, Sep 9)',
    'Morning (conflicted copy 2) Song',
  ])('loses what is no part of it: %s', (title) => expect(postSongTitle(title)).toBe('Morning Song'));

  // `Short Version` is no marker, since `version` needs a number after it. `(Live)` stays because
  // nothing would be left in front of it.
  it.each([
    'Morning Song (Psalm 23)',
    'Morning Song (Short Version)',
    'Morning Song - Part 2',
    'Morning Song ft. Ann',
    '10,000 Reasons',
    '(Live)',
    'Copy',
    'v2',
  ])('stays as it is: %s', (title) => expect(postSongTitle(title)).toBe(title));
});

test('a credit names what is known of a verse', () => {
  expect(verseCreditText({ reference: 'John 3:16', translation: 'NIV' })).toBe('(John 3:16, NIV)');
  expect(verseCreditText({ reference: 'John 3:16' })).toBe('(John 3:16)');
  expect(verseCreditText({ translation: 'NIV' })).toBe('(NIV)');
});

test('every copy of a song is a text of its own, and a row without slides is no song', () => {
  const slides = [{ lines: ['one', 'two'], hidden: true }, null, { lines: ['three'] }];
  const song = { slides, versions: [{ slides: [{ lines: ['four'] }] }, { id: 'original' }] };

  // Hidden slides count and the null slide is passed over. The `original` version has no slides of
  // its own, so its empty text is dropped.
  expect(allLibraryWords([song, 7, null, {}, { slides: [{ lines: [' '] }] }])).toEqual([
    'one\ntwo\nthree',
    'four',
  ]);
});
