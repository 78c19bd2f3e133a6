/*
 * Checks which deck is taken for the sermon when announcements have a deck of the same kind.
 * Running orders are written as short strings and turned into aired slides.
 */
import { expect, test } from 'vitest';
import { record, sermonOf, TEN } from '../testing/sunday';
import { sermonDeckOf } from './sermonDeck';

const items = ['News', 'Sermon'].map((id) => ({ id, kind: 'sermon' as const, title: id, slideCount: 2 }));

/** A running order such as "News 0, song 5, Sermon 20", in minutes. */
const sundayOf = (order: string) => ({
  ...record,
  snapshot: { takenAt: TEN, items },
  aired: order.split(', ').map((airing, index) => {
    // A verse belongs to no group, and a song gets a group id that matches neither deck.
    const [name = '', minute] = airing.split(' ');
    const groupId = name === 'verse' ? null : name;
    const kind = name === 'song' ? 'songLyrics' : name === 'verse' ? 'verse' : 'slide';
    return { at: TEN + Number(minute) * 60_000, slideId: `s${index}`, groupId, kind };
  }),
});

const SPEECH = sermonOf('Hope is not a feeling.', 'Grace finds you.');

// In the first case News stands from 0 to 5 and Sermon from 20 to at least 40, as a verse does not
// end a stretch. In the last, Sermon has only 6 minutes against 30, so the speech has to decide.
test.each([
  ['the one that stood longest', 'News 0, News 2, song 5, Sermon 20, verse 25, Sermon 40', []],
  ['not the one that frames the service', 'News 0, song 5, Sermon 20, song 60, News 66', []],
  ['the one of a single slide', 'News 0, News 8, song 10, Sermon 20', []],
  ['the one that was spoken to', 'News 0, song 30, Sermon 34, song 40, News 41', SPEECH],
])('the sermon is %s', (_case, order, speech) => {
  expect(sermonDeckOf(sundayOf(order), speech)?.title).toBe('Sermon');
});

test('a deck that never aired is none', () => {
  expect(sermonDeckOf(sundayOf('song 0, verse 5'), SPEECH)).toBeNull();
});
