/*
 * Drives the retrying read with a mocked database and fake timers, so the waits pass at once. One
 * test covers passing failures, both with a late success and with none, the other a refusal.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { readDocWithRetry } from './readDocWithRetry';

const readDocument = vi.fn();

vi.mock('./cloudClient', () => ({ getCloudDb: async () => ({ readDocument }) }));

beforeEach(() => {
  // Also drops a standing rejection that the previous test left behind.
  readDocument.mockReset();
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

const failure = (code: string) => Object.assign(new Error(code), { code });

it('tries three times while the service is out of reach', async () => {
  const team = { id: 't1', data: {}, fromCache: false };
  readDocument.mockRejectedValueOnce(failure('unavailable')).mockRejectedValueOnce(failure('unavailable'));
  readDocument.mockResolvedValueOnce(team);

  const read = readDocWithRetry('teams/t1', 'teams');
  // Covers both waits, 400 + 1200 ms.
  await vi.advanceTimersByTimeAsync(1600);
  await expect(read).resolves.toBe(team);

  readDocument.mockRejectedValue(failure('unavailable'));
  // The expectation is attached before the clock moves, or the rejection would go unhandled for a
  // while.
  const failed = expect(readDocWithRetry('teams/t1', 'teams')).rejects.toThrow('unavailable');
  await vi.advanceTimersByTimeAsync(1600);
  await failed;
  // Three calls for each of the two reads.
  expect(readDocument).toHaveBeenCalledTimes(6);
});

it('takes a refusal at once', async () => {
  readDocument.mockRejectedValue(failure('permission-denied'));

  await expect(readDocWithRetry('teams/t1', 'teams')).rejects.toThrow('permission-denied');
  expect(readDocument).toHaveBeenCalledOnce();
});
