/*
 * Pins down when posts and stories go out, with moments of March 2026 in Chicago passed in as the
 * present. Wall times become instants through `march`, and the ISO strings that come back are
 * shortened by `inChicago` to labels that can be compared. The checks go from a single post,
 * through the week after one service, to a week that several services share.
 */
import { type WEEKDAYS, zonedParts, zonedWallTimeToUtc } from '@shared/utils/zonedTime';
import { describe, expect, it, test } from 'vitest';
import {
  isWeekOver,
  missedPostTime,
  nextOpenPostingTime,
  type PostingSchedule,
  type PostingWeek,
  plannedPostTimes,
  plannedStoryTimes,
  shareWeek,
} from './postingTimes';
import { isOnServiceTimes, serviceTimeAt } from './serviceTimes';

const CHICAGO = 'America/Chicago';
const WEEKDAY_NOONS: PostingSchedule = { days: ['mon', 'wed', 'fri'], time: '12:00' };

/** In Chicago, on a day of March 2026. The first is a Sunday; the clocks go forward on the eighth. */
const march = (day: number, hour: number, minute = 0) =>
  zonedWallTimeToUtc({ year: 2026, month: 3, day }, hour, minute, CHICAGO);
/**
 * Gives labels such as "Mon 2 12h". Minutes are dropped, so two times within the same hour look
 * alike here.
 */
const inChicago = (dueAt: string) => {
  const { weekday, day, hour } = zonedParts(Date.parse(dueAt), CHICAGO);
  return `${weekday.slice(0, 3)} ${day} ${hour}h`;
};

test('a wall time is found on both sides of a clock change, and one that is skipped reads back as another', () => {
  expect(new Date(march(7, 12)).toISOString()).toBe('2026-03-07T18:00:00.000Z');
  expect(new Date(march(8, 12)).toISOString()).toBe('2026-03-08T17:00:00.000Z');
  // At two the clocks jump to three, so 02:30 does not exist on the eighth.
  expect(zonedParts(march(8, 2, 30), CHICAGO).hour).not.toBe(2);
  expect(zonedParts(march(1, 0), CHICAGO)).toMatchObject({ hour: 0, weekday: 'Sunday' });
});

describe('the next open time', () => {
  const now = march(1, 19);
  const next = (taken: string[]) => inChicago(nextOpenPostingTime(now, CHICAGO, WEEKDAY_NOONS, taken));

  it('is never today, and never taken', () => {
    const monday = nextOpenPostingTime(now, CHICAGO, WEEKDAY_NOONS, []);
    // Tuesday is off the schedule, so once Monday noon is taken the search goes on to Wednesday.
    expect([next([]), next([monday])]).toEqual(['Mon 2 12h', 'Wed 4 12h']);
    // Noon on Saturday is still six hours ahead, but the search begins with tomorrow.
    expect(inChicago(nextOpenPostingTime(march(7, 6), CHICAGO, null, []))).toBe('Sun 8 12h');
  });
});

// The numbers are minutes from now, on either side of the five-minute limit. In the third case the
// other post is due at 11:00, one hour from now and so within the three-hour window that counts as
// crowded.
test.each([
  ['six minutes early', 6, {}, 'keep'],
  ['four minutes early', 4, {}, 'now'],
  ['late, beside another', -60, { sameKindGoingOutDueAts: [new Date(march(2, 11)).toISOString()] }, 'move'],
  ['late, with nobody to post it', -60, { canPostOnItsOwn: false }, 'move'],
])('a post that is approved %s', (_case, minutes, changes, answer) => {
  const nowMs = march(2, 10);
  const post = {
    nowMs,
    dueAt: new Date(nowMs + minutes * 60_000).toISOString(),
    canPostOnItsOwn: true,
    sameKindGoingOutDueAts: [],
    otherDueAts: [],
    timeZone: CHICAGO,
    schedule: WEEKDAY_NOONS,
  };
  expect(missedPostTime({ ...post, ...changes }).answer).toBe(answer);
});

describe('the posts of a service on Sunday the first', () => {
  const tuesdays: PostingSchedule = { days: ['tue'], time: '09:00' };
  // A span of six covers Monday to Saturday, the days before the next Sunday service.
  const week = { serviceMs: march(1, 10), span: 6, nowMs: march(1, 12), timeZone: CHICAGO, schedule: null };

  // Seven posts on six days get the places 0, 0, 1, 2, 3, 4, 5, so Monday has two, at noon and
  // halfway to midnight. Three on one Tuesday divide the fifteen hours from 09:00 into steps of
  // five. On Saturday at 15:00 no later day is left and noon has passed: the nine hours to
  // midnight are cut in three, which gives 18:00 and 21:00.
  it.each<[string, number, Partial<PostingWeek>, string[]]>([
    ['are spread until the next one', 3, {}, ['Mon 2 12h', 'Wed 4 12h', 'Fri 6 12h']],
    [
      'share a day when there are more of them than days',
      7,
      {},
      ['Mon 2 12h', 'Mon 2 18h', 'Tue 3 12h', 'Wed 4 12h', 'Thu 5 12h', 'Fri 6 12h', 'Sat 7 12h'],
    ],
    ['keep to the days of the church', 3, { schedule: tuesdays }, ['Tue 3 9h', 'Tue 3 14h', 'Tue 3 19h']],
    [
      'take the days that are left when they are made late',
      3,
      { nowMs: march(5, 12) },
      ['Fri 6 12h', 'Fri 6 18h', 'Sat 7 12h'],
    ],
    [
      'take other days when the church’s own have passed',
      2,
      { nowMs: march(4, 12), schedule: tuesdays },
      ['Thu 5 9h', 'Fri 6 9h'],
    ],
    ['go out on the last day still', 2, { nowMs: march(7, 15) }, ['Sat 7 18h', 'Sat 7 21h']],
    ['are out before a service in midweek', 2, { span: 2, nowMs: march(2, 9) }, ['Tue 3 12h', 'Tue 3 18h']],
  ])('%s', (_case, count, changes, expected) => {
    expect(plannedPostTimes(count, { ...week, ...changes }).map(inChicago)).toEqual(expected);
  });

  it('keep out of the way of other posts', () => {
    const taken = new Set([march(2, 12), march(4, 12)]);
    // Three places would be Monday, Wednesday and Friday, with only Friday free. Four places are
    // Monday, Tuesday, Thursday and Friday, and dropping Monday leaves the three that are needed.
    expect(plannedPostTimes(3, week, taken).map(inChicago)).toEqual(['Tue 3 12h', 'Thu 5 12h', 'Fri 6 12h']);
    const lastDay = { ...week, nowMs: march(6, 12) };
    expect(plannedPostTimes(1, lastDay, new Set([march(7, 12)])).map(inChicago)).toEqual(['Sat 7 18h']);
  });

  it('have a story beside them on each day up to Saturday', () => {
    expect(plannedStoryTimes(week)).toHaveLength(6);
    expect(plannedStoryTimes({ ...week, nowMs: march(5, 12) }).map(inChicago)).toEqual([
      'Fri 6 12h',
      'Sat 7 12h',
    ]);
    expect(plannedStoryTimes({ ...week, nowMs: march(7, 12) })).toEqual([]);
    // After a Saturday service the stories run to the Saturday after it, and the Sunday in between
    // gets none.
    expect(plannedStoryTimes({ ...week, serviceMs: march(7, 10), nowMs: march(7, 12) })).toHaveLength(6);
  });

  it('come too late once the next one is there', () => {
    // The comparison is by calendar day: the last posting day counts to its end, and midnight ends
    // the week.
    expect([march(7, 23), march(8, 0)].map((nowMs) => isWeekOver({ ...week, nowMs }))).toEqual([false, true]);
  });
});

describe('a week with several services', () => {
  const at = (...days: (typeof WEEKDAYS)[number][]) => days.map((day) => ({ day, part: 'morning' as const }));
  const share = (...week: Parameters<typeof shareWeek>) => {
    const { days, placed, wanted } = shareWeek(...week);
    return [days.map(({ count, postingDays }) => [count, postingDays.join()]), placed, wanted];
  };

  // With services on Sunday and Tuesday each gets one post first, and the other two go to Tuesday
  // because only Monday lies between Sunday and Tuesday. Saturday and Sunday have five days
  // between them in all, so a sixth post is not placed. A schedule of Wednesdays alone has no day
  // between a Sunday and a Wednesday service, so the first service takes both posts.
  it.each([
    [at('sun'), 3, null, [[[3, 'mon,wed,fri']], 3, 3]],
    [
      at('sun', 'tue'),
      4,
      null,
      [
        [
          [1, 'mon'],
          [3, 'wed,thu,fri'],
        ],
        4,
        4,
      ],
    ],
    [
      at('sat', 'sun'),
      6,
      null,
      [
        [
          [5, 'mon,tue,wed,thu,fri'],
          [0, ''],
        ],
        5,
        6,
      ],
    ],
    [
      at('sun', 'wed'),
      2,
      { days: ['wed'], time: '12:00' },
      [
        [
          [2, 'wed'],
          [0, ''],
        ],
        2,
        2,
      ],
    ],
  ] as const)('%j has %i posts shared with the schedule %j', (times, posts, schedule, expected) => {
    expect(share(times, posts, schedule)).toEqual(expected);
  });
});

test('a service counts by its day and its part of the day, or by its day alone', () => {
  const times = [{ day: 'sun', part: 'evening' }] as const;
  expect(serviceTimeAt(march(1, 15), times, CHICAGO)).toEqual(times[0]);
  // Evening begins at 15:00, so a minute earlier counts as morning.
  expect(serviceTimeAt(march(1, 14, 59), times, CHICAGO)).toBeNull();
  expect(isOnServiceTimes({ moments: [], day: '2026-03-01' }, times, CHICAGO)).toBe(true);
});
