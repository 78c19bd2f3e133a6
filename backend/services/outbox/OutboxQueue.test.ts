/*
 * Checks the queue's order, replacement, retry and pruning rules on SQLite, in memory except where
 * a restart needs a file. Times are set by hand, so each retry and age limit can be worked out
 * exactly.
 */
import { join } from 'node:path';
import { openWalConnection } from '@backend/db/sqliteSafety/connection';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, it, onTestFinished, vi } from 'vitest';
import { OutboxQueue } from './OutboxQueue';

function openQueue(path = ':memory:', coalescing = true) {
  const queue = new OutboxQueue<string>({
    db: openWalConnection(path),
    tableName: 'outbox',
    dedupColumn: 'op_id',
    cap: 3,
    pruneAgeMs: 1000,
    coalescing,
  });
  onTestFinished(() => queue.close());
  return queue;
}

/**
 * Taking a batch removes nothing, so this can be called repeatedly as a plain look at what is due.
 */
const due = (queue: OutboxQueue<string>) => queue.takeNextBatch(10).map(({ payload }) => payload);

it.each([true, false])(
  'keeps the newest entries across a restart, once each (coalescing: %s)',
  (coalescing) => {
    const path = join(tempFolder(), 'sync.db');
    const queue = openQueue(path, coalescing);
    // With a cap of 3, adding 'd' evicts 'a'. The repeated key 'd' is then ignored, so its first
    // payload stays.
    for (const key of 'abcd') queue.enqueue(key, key);
    queue.enqueue('d', 'a repeat');
    queue.close();

    expect(due(openQueue(path, coalescing))).toEqual(['b', 'c', 'd']);
  },
);

it('replaces a pending entry in its place, and keeps it when the older one turns out delivered', () => {
  const queue = openQueue();
  queue.enqueue('1', 'first edit', 'song');
  queue.enqueue('2', 'other');
  const inFlight = queue.takeNextBatch(10);

  queue.enqueue('3', 'second edit', 'song');
  expect(due(queue)).toEqual(['second edit', 'other']);

  // The batch carries keys 1 and 2, but the song's row now has key 3, so only 'other' is deleted.
  queue.removeDelivered(inFlight);
  expect(due(queue)).toEqual(['second edit']);
});

it('holds a failed entry back without blocking the rest, and prunes by age', () => {
  vi.setSystemTime(0);
  onTestFinished(() => void vi.useRealTimers());
  const queue = openQueue();
  queue.enqueue('1', 'failing', 'song');
  queue.enqueue('2', 'fine');

  // The first failure sets the retry time to 1 * 500, so the row is still held at 499.
  queue.bumpAttempts(queue.takeNextBatch(1), (attempts) => attempts * 500);
  vi.setSystemTime(499);
  queue.enqueue('3', 'edited', 'song');
  expect(due(queue)).toEqual(['fine']);
  expect(queue.peekByCoalesceKey('song')).toMatchObject({ payload: 'edited', attempts: 1 });

  // The cutoff is 1001 - 1000 = 1: 'fine' dates from 0 and goes, while the replacement renewed the
  // other row's age to 499.
  vi.setSystemTime(1001);
  expect(queue.prune()).toBe(1);
  expect(due(queue)).toEqual(['edited']);
});

it('sends an entry that was held back while the clock ran a day ahead', () => {
  vi.setSystemTime(86_400_000);
  onTestFinished(() => void vi.useRealTimers());
  const queue = openQueue();
  queue.enqueue('1', 'failing');
  // The retry time becomes 86,400,500, far beyond the two-hour limit once the clock is back at 0,
  // so the row counts as due.
  queue.bumpAttempts(queue.takeNextBatch(1), () => Date.now() + 500);

  vi.setSystemTime(0);
  expect(due(queue)).toEqual(['failing']);
});
