/*
 * Matches printed lines against a small library and checks whether each becomes a song, a verse or
 * a slide. Every line passes through `readScannedItem` first, and songs are told apart by title.
 */
import type { SongData } from '@shared/song/song';
import { expect, it } from 'vitest';
import { matchScannedItem, searchedSong } from './matchScannedItem';
import { readScannedItem } from './phoneItems';

const song = (title: string, ...lines: string[]): SongData => ({
  id: title,
  title,
  slides: [{ id: '1', lines }],
});

/**
 * The order matters: "how sweet the sound" is in the first line of both "Amazing Grace" songs, and
 * the earlier one wins the tie.
 */
const LIBRARY = [
  song('Amazing Grace (My Chains Are Gone)', 'Amazing grace, how sweet the sound', 'my chains are gone'),
  song('Amazing Grace', 'Amazing grace, how sweet the sound'),
  song('Holy Holy Holy Lord God Almighty', 'Holy, holy, holy'),
  song('Shalom', 'Shalom, my friends'),
  song('How Great Is Our God', 'The splendor of the King'),
  song('What a Friend', 'What a privilege to carry everything to God in prayer'),
  song('Господь мой пастырь', 'Господь мой пастырь'),
  song('Свят Господь', 'Свят, свят, свят Господь'),
].map(searchedSong);

const matchOf = (type: string, title: string, more = {}) => {
  const match = matchScannedItem(readScannedItem('1', { type, title, ...more }), LIBRARY);
  return match.kind === 'song' ? match.song.title : match.kind;
};

// "holy holy holy lord" begins a title, which lifts it to the 0.8 that a title needs. "Prayer" is
// under three words, so lyrics don't count for it. "Shalon" needs a title likeness of 0.8, which
// yields 0.64, above the 0.6 for other lines. An offering is never compared with songs.
it.each([
  ['song', 'Amazing Grace - Choir Version', 'Amazing Grace'],
  ['song', 'Amazing Grace by John Newton', 'Amazing Grace'],
  ['song', 'holy holy holy lord', 'Holy Holy Holy Lord God Almighty'],
  ['song', 'Amzaing Grcae', 'Amazing Grace'],
  ['song', 'how sweet the sound', 'Amazing Grace (My Chains Are Gone)'],
  ['song', 'Свят Господь', 'Свят Господь'],
  ['song', 'How Great Thou Art', 'slide'],
  ['song', 'Holy Ground', 'slide'],
  ['song', '!!!', 'slide'],
  ['other', 'carry everything to God in prayer', 'What a Friend'],
  ['other', 'Prayer', 'slide'],
  ['sermon', 'Grace', 'slide'],
  ['sermon', 'Sermon', 'slide'],
  ['other', 'Shalon', 'Shalom'],
  ['verse', 'John 3:16', 'verse'],
  ['offering', 'Amazing Grace', 'slide'],
])('the %s "%s" stands for %s', (type, title, expected) => {
  expect(matchOf(type, title)).toBe(expected);
});

it("takes the cloud's match by the whole title, in any alphabet", () => {
  expect(matchOf('song', 'СВЯТ ГОСПОДЬ!', { matchedFromLibrary: true })).toBe('Свят Господь');
  // A title without words must not pick a song, even when marked as matched.
  expect(matchOf('song', '—', { matchedFromLibrary: true })).toBe('slide');
});
