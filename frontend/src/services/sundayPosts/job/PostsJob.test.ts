/*
 * Runs `PostsJob` with the real `JobMemory` and `NoticeList` over `localStorage`, while the clock,
 * the calm and the making of posts are scripted. Opening a second page builds new objects on the
 * same storage, as a restart would, so only what was stored carries over. The job reads the fields
 * of `page` at each call, which lets a test change them between runs or queue the next answers.
 */
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { beforeEach, expect, it, vi } from 'vitest';
import type { MakeOutcome } from '@/utils/sundayPosts/wording/makeOutcome';
import type { NoPostsNotice } from '@/utils/sundayPosts/wording/noPostsNotice';
import { isMakingPosts } from '../making/makingHolds';
import type { MakePostsOutcome } from '../making/makingTypes';
import { record } from '../testing/sunday';
import { JobMemory } from './JobMemory';
import { NoticeList } from './NoticeList';
import { PostsJob } from './PostsJob';

const DAY = 86_400_000;
const ENDED = record.endedAt ?? 0;

beforeEach(() => localStorage.clear());

/** A page that was just opened, with the memory of the last one. */
function openPage(records: Partial<ServiceRecord>[] = [{}]) {
  const page = {
    now: ENDED + 60_000,
    isCalm: true,
    openSince: null as number | null,
    answers: [] as Partial<MakePostsOutcome>[],
  };
  const told: string[] = [];
  const made: string[] = [];
  let shown: readonly NoPostsNotice[] = [];
  const memory = new JobMemory();
  const notices = new NoticeList(memory, (list) => {
    shown = list;
  });
  notices.reload('grace');

  const job = new PostsJob({
    now: () => page.now,
    memory,
    notices,
    listFinishedRecords: async () => records.map((changes) => ({ ...record, ...changes })),
    openServiceSince: () => page.openSince,
    async makePosts({ id }) {
      made.push(id);
      // With no answer queued, the making succeeds with one post. A queued answer starts from
      // `made: 0` instead.
      const answer = page.answers.shift() ?? { outcome: 'made', made: 1 };
      return { outcome: 'made', made: 0, pictureProblems: [], picturesNotSaved: 0, ...answer };
    },
    refreshPosts: vi.fn(async () => {}),
    // Leaves the expiry time as the one thing that prunes a notice.
    hasPostsFor: () => false,
    isCalmMoment: () => page.isCalm,
    tellProblem: (sentence) => told.push(sentence),
  });
  return { page, job, notices, told, made, shown: () => shown };
}

const answer = (outcome: MakeOutcome) => ({ outcome });

it('makes the posts of every service that ended lately, the oldest first, and each once for good', async () => {
  // The clock stands a minute after `ENDED`. So 6.9 days is still inside the window of seven, and
  // a full 7 days is a minute outside.
  const records = [
    { id: 'b', startedAt: 2 },
    { id: 'a', startedAt: 1 },
    { id: 'off for days', startedAt: 0, endedAt: ENDED - 6.9 * DAY },
    { id: 'old', endedAt: ENDED - 7 * DAY },
  ];
  const first = openPage(records);
  // The second call finds the first still running and only asks for another pass, in which all
  // three records are settled already.
  await Promise.all([first.job.run(), first.job.run()]);
  await openPage(records).job.run();

  expect(first.made).toEqual(['off for days', 'a', 'b']);
  expect(openPage(records).made).toEqual([]);
  expect(isMakingPosts()).toBe(false);
});

it('tries a failure three times, over restarts, and then says so once, when nobody is busy', async () => {
  // Each round is a new page, so the count can only grow through the storage.
  for (const attempt of [1, 2]) {
    const { page, job, told, made } = openPage();
    page.answers.push(answer('failed'));
    await job.run();
    expect([attempt, made.length, told, job.hasMoreToTry]).toEqual([attempt, 1, [], true]);
  }

  const { page, job, told, shown } = openPage();
  page.answers.push(answer('failed'));
  // This third failure is the last one allowed: the record is settled and its notice is put.
  // Without calm, `tell` stops before any sentence goes out, yet the notice is shown.
  page.isCalm = false;
  await job.run();
  expect(job.hasMoreToTry).toBe(false);
  expect([told, shown()]).toMatchObject([[], [{ recordId: record.id, canMakeNow: true }]]);

  page.isCalm = true;
  job.tell();
  // The first call marked every notice as told, so this one finds nothing to say.
  job.tell();
  expect(told).toHaveLength(1);

  // The settled record is not made again, and its notice comes back from the storage with `told`
  // set.
  const later = openPage();
  await later.job.run();
  later.job.tell();
  expect([later.made, later.told, later.shown().length]).toEqual([[], [], 1]);
});

it('comes back to a service that had to wait, as often as it takes', async () => {
  const { page, job, made } = openPage();
  // Five waits are more than the three attempts a failure gets, so waiting must not be counted.
  page.answers.push(...Array.from({ length: 5 }, () => answer('waiting')));
  for (let pass = 0; pass < 5; pass++) await job.run();
  expect(job.wasAllWaiting).toBe(true);

  // The sixth try makes a post and settles the record. The seventh run has nothing due, and an
  // empty pass does not count as all waiting.
  await job.run();
  await job.run();
  expect([made.length, job.wasAllWaiting]).toEqual([6, false]);
});

it('makes the posts of a service that has joined the record of its rehearsal', async () => {
  const { page, job, made } = openPage();
  // Neither answer settles the record, so the third run makes its posts and the fourth finds it
  // done.
  page.answers.push(answer('not_a_service'), answer('outside_service_times'));
  for (let pass = 0; pass < 4; pass++) await job.run();
  expect(made).toHaveLength(3);
});

it('keeps a reason for its own church, also when that was left meanwhile, and drops it with its time', async () => {
  const { page, job, notices, shown } = openPage();
  page.now = ENDED + 6 * DAY;
  page.answers.push(answer('too_late'));
  const run = job.run();
  // The church changes before the run reaches its answer. The notice then goes straight to the
  // memory of the church that was left, and the list on show stays empty.
  notices.reload('hope');
  await run;
  expect(shown()).toEqual([]);

  notices.reload('grace');
  expect(shown()).toHaveLength(1);
  // Exactly the three days a notice lasts. It must expire later than now to be kept, so it goes at
  // this very moment.
  page.now += 3 * DAY;
  job.tell();
  expect(shown()).toEqual([]);
});

it.each([
  ['a crash', null],
  ['a quit', true],
])('leaves a service that %s cut off until it can no longer go on', async (_end, countsAsService) => {
  // Both rows end with `app-quit`, the only reason that holds a record back; `countsAsService`
  // plays no part in that.
  const { page, job, made } = openPage([{ endReason: 'app-quit', countsAsService }]);
  await job.run();
  expect([made, job.hasMoreToTry]).toEqual([[], true]);

  page.now = ENDED + 3_600_000;
  // An hour has passed, but the gap is measured to the start of the open service, two minutes
  // after the end, so the record still waits. With none open, it is measured to the clock.
  page.openSince = ENDED + 120_000;
  await job.run();
  expect(made).toEqual([]);

  page.openSince = null;
  await job.run();
  expect([made, job.hasMoreToTry]).toEqual([[record.id], false]);
});

it('starts afresh from a memory that cannot be read', async () => {
  // This is not valid JSON, so the record counts as never tried.
  localStorage.setItem('sundayPosts.madeFromRecords', '{');
  const { job, made } = openPage();
  await job.run();
  expect([made.length, openPage().made.length]).toEqual([1, 0]);
});
