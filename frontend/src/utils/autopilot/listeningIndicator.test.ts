/*
 * Checks the two readings of the listening news: the settled one, which looks at a single moment,
 * and the passing one, which compares two moments to catch what changed.
 */
import { expect, test } from 'vitest';
import { type ListeningNews, passingIndicator, settledIndicator } from './listeningIndicator';

const QUIET: ListeningNews = {
  isListening: true,
  isReconnecting: false,
  isSongHeld: false,
  phoneName: null,
  current: null,
  prompted: null,
  pendingBook: null,
};
const JOHN = { id: 'john', reference: 'John 3:16' };

// The first four cases also set a field that must lose, so they pin the order in which the news is
// weighed: a prompted verse, for one, hides a pending book.
test.each<[string, Partial<ListeningNews>]>([
  ['off: ', { isListening: false, prompted: JOHN }],
  ['reconnecting: Reconnecting…', { isReconnecting: true, prompted: JOHN }],
  ['checking: Was John 3:16 meant?', { prompted: JOHN, pendingBook: 'Luke 2' }],
  ['checking: Luke 2…', { pendingBook: 'Luke 2', isSongHeld: true }],
  ['rest: Song following paused', { isSongHeld: true }],
  ["rest: Listening with Sam's phone…", { phoneName: "Sam's phone" }],
])('listening stands at "%s"', (expected, news) => {
  const { state, label } = settledIndicator({ ...QUIET, ...news });
  expect(`${state}: ${label}`).toBe(expected);
});

test('a verse is found when it reaches the screens, and missed only when it was dismissed', () => {
  const asked = { ...QUIET, prompted: JOHN };
  const passing = (before: ListeningNews, now: ListeningNews, wasDismissed: boolean) =>
    passingIndicator(before, now, () => wasDismissed)?.state;

  expect(passing(asked, QUIET, true)).toBe('missed');
  expect(passing(asked, QUIET, false)).toBeUndefined();
  expect(passing(QUIET, { ...QUIET, current: JOHN }, false)).toBe('found');
  // The same id before and after is no news, so a verse that stays on the screens is not found
  // again.
  expect(passing({ ...QUIET, current: JOHN }, { ...QUIET, current: JOHN }, false)).toBeUndefined();
});
