/*
 * Checks how instants, day keys, clock times and lists become text, then which status word a post
 * is given. The readable instants come with a named zone, so the results do not hang on the time
 * zone of the computer that runs the tests. The status cases pass raw fields through
 * `parseSundayPost` before `postStatusLook`, so each one covers reading and wording together.
 */
import { expect, it, test } from 'vitest';
import { parseSundayPost } from '../records/sundayPost';
import { postStatusLook } from './postLooks';
import {
  formatClockTime,
  formatDayKeyLong,
  formatPostDayHour,
  formatPostDayTime,
  joinWithAnd,
} from './postWording';

/**
 * `Intl` may put a narrow no-break space before AM or PM; `\s` matches it too, so the expected
 * texts can use a plain space.
 */
const plain = (text: string) => text.replace(/\s/g, ' ');

test('days and times are those of the church', () => {
  // One in the morning UTC is still the evening before in New York (five hours behind) and 6:30 in
  // Kolkata (five and a half ahead), so both the date and the minutes depend on the zone.
  const due = '2026-03-02T01:00:00Z';
  expect(plain(formatPostDayHour(due, 'America/New_York'))).toBe('Sun, Mar 1, 8 PM');
  expect(plain(formatPostDayHour(due, 'Asia/Kolkata'))).toBe('Mon, Mar 2, 6:30 AM');
  expect(plain(formatPostDayTime(due, 'America/New_York'))).toBe('Sun, Mar 1, 8:00 PM');
  expect(formatPostDayTime('soon', null)).toBe('');
  expect(formatDayKeyLong('2026-03-01')).toBe('Sunday, Mar 1');
  // Only two-digit hours from 00 to 23 are rewritten, so "24:00" and "9:00" come back untouched.
  expect(['00:30', '12:00', '24:00', '9:00'].map(formatClockTime)).toEqual([
    '12:30 am',
    '12:00 pm',
    '24:00',
    '9:00',
  ]);
  expect([[], ['a'], ['a', 'b'], ['a', 'b', 'c']].map(joinWithAnd)).toEqual([
    '',
    'a',
    'a and b',
    'a, b and c',
  ]);
});

/**
 * The id joins platform and status, so a posted and a failed Instagram target count as two
 * different accounts.
 */
const target = (platform: string, status: string) => ({ accountId: platform + status, platform, status });
const publish = (...targets: object[]) => ({ publish: { targets, reason: null } });

it.each<[object, string]>([
  [{ status: 'draft' }, 'To review'],
  [{ status: 'draft', held: { reason: 'paused' } }, 'Needs a new time'],
  [{ status: 'scheduled' }, 'Scheduled'],
  [{ status: 'scheduled', flags: { checkAWord: true, guestSpeaker: false } }, 'Check the words'],
  [
    { status: 'scheduled', flags: { checkAWord: false, checkVerse: true, guestSpeaker: false } },
    'Check the verse',
  ],
  [{ status: 'failed' }, "Didn't post"],
  [
    { status: 'failed', ...publish(target('facebook', 'posted'), target('instagram', 'failed')) },
    'Posted to Facebook only',
  ],
  [
    {
      status: 'failed',
      ...publish(target('facebook', 'posted'), target('instagram', 'posted'), target('instagram', 'failed')),
    },
    "Didn't post",
  ],
])('a post with %j is "%s"', (fields, word) => {
  // The case's fields are spread last and replace whole values: a case with its own `flags` loses
  // the default ones instead of merging with them.
  const post = parseSundayPost({
    ...{ id: 'a', type: 'song', dueAt: '', caption: '', pictureText: '', altText: '', rev: 1, createdAt: '' },
    ...{ updatedAt: '', flags: { checkAWord: false, guestSpeaker: false }, ...fields },
  });
  expect(postStatusLook(post, true).word).toBe(word);
});
