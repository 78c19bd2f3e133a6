/*
 * Checks postWeeksOf by building small post and service records around one fixed moment, then
 * looking at the order, sentences, remake source and shelf of the resulting weeks. The helpers
 * fill in a waiting draft and an on-time service, so each case states just what differs. The last
 * test hands keep and replace lists straight to remakeQuestion, without building any weeks.
 */
import { describe, expect, it } from 'vitest';
import type { SundayPost } from '../records/sundayPost';
import { postWeeksOf } from './postWeeks';
import { remakeQuestion, weekSentence } from './weekTexts';

const NOW = Date.parse('2026-03-10T12:00:00Z');
const TOMORROW = '2026-03-11T12:00:00Z';
/**
 * Eighteen days before NOW, so outside the seven days in which isRecentPost still counts a post.
 */
const LONG_AGO = '2026-02-20T12:00:00Z';
/**
 * A null day gives a null serviceId, which makes the post undated.
 */
const post = (day: string | null, fields: Partial<SundayPost> = {}) =>
  ({
    id: `${day}-${fields.status}`,
    status: 'draft',
    dueAt: TOMORROW,
    serviceId: day && `service-${day}`,
    flags: { checkAWord: false, checkVerse: false, guestSpeaker: false },
    held: null,
    ...fields,
  }) as SundayPost;
const service = (day: string, fields: object = {}) => ({
  ...{ key: day, day, postsMade: false, isOnTime: true, has: { sermon: true, songsAndVerses: true } },
  ...fields,
});

function weeksOf(posts: SundayPost[], others: Partial<Parameters<typeof postWeeksOf>[0]> = {}) {
  return postWeeksOf({
    ...{ posts, services: [], beingMade: new Set<string>(), remakeOwed: [], arePaused: false, nowMs: NOW },
    ...{ oldestDay: '2025-09-09', isOnTime: (row) => Reflect.get(row, 'isOnTime') },
    ...others,
  });
}

describe('the weeks of posts', () => {
  it('go from the latest service, with those that posts can be made of and those being made', () => {
    // The undated post joins 2026-03-08, the latest week with posts, which makes 2 to review.
    // 2025-09-07 falls before oldestDay, and the service of 2026-02-25 is dropped because it is
    // not on time.
    const weeks = weeksOf([post('2026-03-08'), post(null), post('2025-09-07')], {
      services: [service('2026-03-01'), service('2026-02-25', { isOnTime: false })],
      beingMade: new Set(['2026-02-22']),
    });
    expect(weeks.map(({ day }) => day)).toEqual(['2026-03-08', '2026-03-01', '2026-02-22']);
    expect(weeks.map(weekSentence)).toEqual([
      '2 new posts to review',
      'No posts made yet. Sermon, songs and verses are ready.',
      'No posts made yet.',
    ]);
  });

  it('are made again from the service at the usual time, where a day had several', () => {
    const services = [service('2026-03-08', { key: 'practice', isOnTime: false }), service('2026-03-08')];
    // The practice comes first in the list, so taking simply the first service of the day would
    // fail here. ready is null because the day has posts.
    expect(weeksOf([post('2026-03-08')], { services })[0]).toMatchObject({
      ready: null,
      remake: services[1],
    });
  });

  it.each<[string, Partial<SundayPost>, string, string]>([
    ['all out', { status: 'posted' }, 'current', 'past'],
    ['skipped one by one', { status: 'skipped' }, 'current', 'past'],
    [
      'skipped as a whole',
      {
        status: 'skipped',
        flags: { checkAWord: false, checkVerse: false, guestSpeaker: false, weekSkipped: true },
      },
      'past',
      'past',
    ],
    ['on its way', { status: 'scheduled' }, 'current', 'current'],
    ['never approved', { dueAt: LONG_AGO }, 'current', 'current'],
    ['held back long ago', { dueAt: LONG_AGO, held: { reason: 'paused' } }, 'current', 'past'],
  ])('%s: the latest is %s, an earlier one %s', (_, fields, latest, earlier) => {
    // Both weeks get the same fields, so a difference in shelf comes from being the latest or not.
    // An old held draft has toReview 0 and no next step, which leaves the choice to shelfOf.
    const shelves = weeksOf([post('2026-03-08', fields), post('2026-03-01', fields)]).map(
      ({ shelf }) => shelf,
    );
    expect(shelves).toEqual([latest, earlier]);
  });
});

it('says what a remake replaces', () => {
  const replace = [post(null), post(null), post(null, { status: 'scheduled' })];
  expect(remakeQuestion('Sunday', { keep: [post(null, { status: 'posted' })], replace })).toBe(
    "The 3 posts from Sunday that haven't gone out yet will be replaced with new ones. 1 of them was ready to go out. The new posts will wait for you to look at them. Posts already posted stay.",
  );
});
