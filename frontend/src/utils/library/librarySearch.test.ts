/*
 * Runs song queries against a small library and checks both which songs are found and in what
 * order. Results are compared as positions in `SONGS`, so the search must hand back the very
 * objects it was given.
 */
import { expect, it } from 'vitest';
import { searchSongs } from './librarySearch';

const songOf = (title: string, ...lines: string[]) => ({ id: title, title, slides: [{ id: '1', lines }] });

const SONGS = [
  songOf('Abide', 'Amazing grace'),
  songOf('Amazing Grace (My Chains Are Gone)'),
  songOf('Amazing grace!', 'Amazing grace, how  sweet', 'When we’ve been there'),
  songOf('Die Krönung'.normalize('NFD'), 'Mi corazón te canta'),
  songOf('Ты достоин', 'Всё моё сердце поёт'),
  songOf('주 은혜 놀라워'),
  songOf('10,000 Reasons'),
  {
    ...songOf('Großer Gott'),
    versions: [
      { id: 'original', name: 'Original' },
      { id: 'en', name: 'English', slides: songOf('', 'Holy God, we praise Thy name').slides },
    ],
  },
];

// "amazing grace" gives 2, 1, 0: song 2 is called exactly that, song 1 has it within a longer
// title, song 0 only in its lyrics. "?" holds no words, which leaves the list unfiltered.
it.each([
  ['amazing grace how sweet', [2]],
  ["we've been  there", [2]],
  ['sweet when weve', [2]],
  ['corazon te', [3]],
  ['Krönung', [3]],
  ['kronung', [3]],
  ['все мое', [4]],
  ['은혜', [5]],
  ['10000 reasons', [6]],
  ['10,000 reasons', [6]],
  ['10,0', [6]],
  ['amazing grace', [2, 1, 0]],
  ['amazing grace abide', []],
  ['grosser gott', [7]],
  ['we praise thy', [7]],
  ['GROẞER', [7]],
  ['?', [0, 1, 2, 3, 4, 5, 6, 7]],
])('finds "%s", titles first', (query, found) => {
  expect(searchSongs(SONGS, query).map((song) => SONGS.indexOf(song))).toEqual(found);
});
