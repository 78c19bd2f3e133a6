/*
 * Pins down which single situation `whatNeedsYou` reports and how its checks rank. Each case lays
 * a few changes over a calm situation that needs nothing, with a fixed `now`, so that only those
 * changes can cause the result. The times sit on or near the limits of the code: 29 and 30 minutes
 * late, eight days old, and a notice that ends exactly now.
 */
import { expect, it, test } from 'vitest';
import { whatNeedsYou } from './whatNeedsYou';

const NOW = Date.parse('2027-01-13T12:00:00Z');
const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/**
 * `dueInMs` counts from `NOW`, so a negative number is a post that was due already.
 */
const post = (
  id: string,
  status: 'draft' | 'scheduled' | 'failed' | 'publishing',
  dueInMs: number,
  held = false,
) => ({
  id,
  status,
  dueAt: new Date(NOW + dueInMs).toISOString(),
  serviceId: 'service-2027-01-10',
  held: held ? { reason: 'paused' } : null,
});
/**
 * Ends one millisecond after `NOW`, so it still counts; the last test moves that to `NOW` itself.
 */
const notice = {
  recordId: 'r',
  serviceId: 'service-2027-01-10',
  dayKey: '2027-01-10',
  reason: 'failed',
  sentence: 'Sorry',
  canMakeNow: true,
  expiresAt: NOW + 1,
  told: true,
};
const connected = { name: 'Grace', status: 'connected' } as const;
const calm = { posts: [], accounts: [connected], removed: null, notices: [], paused: false, now: NOW };

// In the case of the failed posts, "c" was due eight days ago and falls outside the week, which
// leaves a count of 2 and "b", due a day ago, as the latest.
test.each<[string, Partial<Parameters<typeof whatNeedsYou>[0]>, object | null]>([
  [
    'a pause above all else',
    { paused: true, removed: { at: '' }, posts: [post('a', 'publishing', 0)] },
    { kind: 'paused', sendingNow: true },
  ],
  [
    'an account that has to be linked again',
    { accounts: [connected, { name: 'Old', status: 'needs_reconnect' }] },
    { kind: 'reconnect', accountName: 'Old' },
  ],
  [
    'the last of the failed posts',
    { posts: [post('a', 'failed', -2 * DAY), post('b', 'failed', -DAY), post('c', 'failed', -8 * DAY)] },
    { kind: 'failed', count: 2, postId: 'b' },
  ],
  [
    'the first of the late posts',
    { posts: [post('a', 'scheduled', -30 * MINUTE), post('b', 'scheduled', -60 * MINUTE)] },
    { kind: 'late', postId: 'b' },
  ],
  ['no post that is not late yet', { posts: [post('a', 'scheduled', -29 * MINUTE)] }, null],
  [
    'a held post',
    { posts: [post('a', 'draft', -DAY, true), post('b', 'draft', DAY)] },
    { kind: 'held', count: 1 },
  ],
  ['the want of an account', { accounts: [], posts: [post('a', 'scheduled', DAY)] }, { kind: 'noAccount' }],
  ['nothing of accounts that are not known', { accounts: null, posts: [post('a', 'scheduled', DAY)] }, null],
  ['a service without posts', { notices: [notice] }, { kind: 'noPosts', sentence: 'Sorry' }],
  ['no service that has posts by now', { notices: [notice], posts: [post('a', 'draft', DAY)] }, null],
])('shows %s', (_case, changes, expected) => {
  const found = whatNeedsYou({ ...calm, ...changes });
  // `toMatchObject` compares only the fields that a case lists, so the others, such as `dueAt`,
  // are not checked here.
  if (expected) expect(found).toMatchObject(expected);
  else expect(found).toBeNull();
});

it('drops a reason with its time', () => {
  // The end has to lie after `now`, so a notice whose time equals it is already over.
  expect(whatNeedsYou({ ...calm, notices: [{ ...notice, expiresAt: NOW }] })).toBeNull();
});
