/*
 * Checks the queue of legal acceptances against a store in memory and an account whose answers a
 * test can change midway. The tests follow a record from `record` through `flush` to delivery, and
 * look at both what was sent and what is still stored. The last test also calls `withAcceptance`
 * directly for the merging rules.
 */
import { expect, test } from 'vitest';
import { LegalAcceptanceQueue, type PendingLegalAcceptance, withAcceptance } from './LegalAcceptanceQueue';

const TERMS = { doc: 'tos', version: '1', acceptedAt: '2026-03-01T10:00:00.000Z' } as const;
const MICROPHONE = { doc: 'mic-disclosure', version: '1', acceptedAt: '2026-03-02T10:00:00.000Z' } as const;

function queueWith({ isSignedIn = true, status = 200 } = {}) {
  const stored = new Map<string, unknown>();
  // The queue reads this object afresh at each call, so a test can sign in or hook into a delivery
  // after the queue is built.
  const account = { isSignedIn, status, sent: [] as string[], onDelivery: () => {} };

  const queue = new LegalAcceptanceQueue({
    store: { get: (key) => stored.get(key), set: (key, value) => void stored.set(key, value) },
    appVersion: '1.2.0',
    isSignedIn: () => account.isSignedIn,
    async deliver({ doc }) {
      account.sent.push(doc);
      account.onDelivery();
      return { ok: account.status === 200, status: account.status };
    },
  });
  return { queue, account, stored, waiting: () => Object(stored.get('pendingLegalAcceptances')) };
}

test('an acceptance waits for an account, with the version that was running', async () => {
  const { queue, account, waiting } = queueWith({ isSignedIn: false });
  // `record` starts a pass of its own without waiting for it. Passes run one after another, so
  // awaiting the next `flush` covers both.
  queue.record(TERMS);
  await queue.flush();
  expect([account.sent, waiting()]).toEqual([[], [{ ...TERMS, appVersion: '1.2.0' }]]);

  account.isSignedIn = true;
  await queue.flush();
  expect([account.sent, waiting()]).toEqual([['tos'], []]);
});

// 422 is a refusal for good and empties the queue. 401, 404 and 429 are listed as passing, and 500
// lies outside the 4xx range, so those records stay.
test.each([
  [422, 0],
  [401, 1],
  [404, 1],
  [429, 1],
  [500, 1],
])('after an answer of %i, %i record waits', async (status, left) => {
  const { queue, waiting } = queueWith({ status });
  queue.record(TERMS);
  await queue.flush();
  expect(waiting()).toHaveLength(left);
});

test('a record made while another is being sent is neither lost nor sent twice', async () => {
  const { queue, account, waiting } = queueWith();
  // The hook disarms itself first, so the second record is made once, during the delivery of the
  // first. Removing the delivered record must then leave the new one in the store.
  account.onDelivery = () => {
    account.onDelivery = () => {};
    queue.record(MICROPHONE);
  };
  queue.record(TERMS);
  await queue.flush();
  await queue.flush();
  expect([account.sent, waiting()]).toEqual([['tos', 'mic-disclosure'], []]);
});

test('keeps the earlier of two acceptances, the latest twenty documents, and no junk', async () => {
  const pending = (version: string, acceptedAt: string = TERMS.acceptedAt): PendingLegalAcceptance => ({
    ...TERMS,
    version,
    acceptedAt,
    appVersion: null,
  });
  const earlier = pending('1', '2026-02-01T10:00:00.000Z');
  expect(withAcceptance([pending('1')], earlier)).toEqual([earlier]);
  expect(withAcceptance([earlier], pending('1'))).toEqual([earlier]);

  // Twenty waiting records plus one make 21, so the oldest, version '0', falls out.
  const full = Array.from({ length: 20 }, (_, index) => pending(String(index)));
  expect(withAcceptance(full, pending('new')).map(({ version }) => version)).toEqual([
    ...full.slice(1).map(({ version }) => version),
    'new',
  ]);

  const { queue, account, stored } = queueWith();
  // Entries that do not fit the schema are skipped one by one, and the valid one beside them is
  // still sent.
  stored.set('pendingLegalAcceptances', [{ doc: 'diary' }, null, pending('1')]);
  await queue.flush();
  expect(account.sent).toEqual(['tos']);
});
