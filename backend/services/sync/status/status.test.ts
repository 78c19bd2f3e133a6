/*
 * Checks four modules that each keep their state in module variables: the transfer counter, the
 * reach of the cloud, the signed-out latch and the sync health. The tests load the module they
 * need with a dynamic import after the registry has been reset, so the state starts from nothing.
 * They register a listener, drive the module through its exported functions, and compare what the
 * listener was told. The health tests reset once more on the same folder, which plays a second
 * launch of the program.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';

const HOUR_MS = 60 * 60_000;

// Each of these modules holds one fact for the whole process, so every test starts a process of its own.
beforeEach(() => {
  // A static import at the top would keep one instance, and a count or latch left by one test
  // would leak into the next.
  vi.resetModules();
});

describe('sync activity', () => {
  it('tells of the first transfer that begins and the last that ends, however it ends', async () => {
    const { isSyncActive, syncActivityListeners, withSyncActivity } = await import('./syncActivity');
    const told: boolean[] = [];
    // The count changes before the listeners are notified, so reading the state inside the
    // listener gives the new one.
    syncActivityListeners.add(() => told.push(isSyncActive()));

    const first = Promise.withResolvers<void>();
    const second = Promise.withResolvers<void>();
    // Both calls run up to their first await at once, so the count goes 0, 1, 2 and only the step
    // to 1 notifies.
    const transfers = [withSyncActivity(() => first.promise), withSyncActivity(() => second.promise)];
    // The failure takes the count from 2 to 1, which is not the end of activity, so `told` stays
    // at one entry.
    first.reject(new Error('cut off'));
    await expect(transfers[0]).rejects.toThrow('cut off');
    expect(told).toEqual([true]);

    second.resolve();
    await transfers[1];
    expect(told).toEqual([true, false]);
  });
});

it('tells that the cloud is back ever more rarely while requests fail and succeed beside each other', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const { cloudReturnListeners, noteAnswer } = await import('./cloudReach');
  const tell = vi.fn();
  cloudReturnListeners.add(tell);

  const error = { kind: 'network', message: '' } as const;
  const fail = () => noteAnswer({ ok: false, retryable: true, error });
  // A 304 is not `ok`, yet it proves that the cloud has answered. With no failure before it there
  // is no return to tell of.
  const answer = () => noteAnswer({ ok: false, retryable: false, status: 304, error });

  answer();
  expect(tell).not.toHaveBeenCalled();
  fail();
  answer();
  expect(tell).toHaveBeenCalledOnce();

  // Telling at each of the 60 returns would give 61 calls in all. The bound of 20 holds only if
  // most of them are passed over.
  for (let minute = 0; minute < 60; minute++) {
    vi.advanceTimersByTime(60_000);
    fail();
    answer();
  }
  expect(tell.mock.calls.length).toBeLessThan(20);

  // After a quiet hour a return is told again, and the second answer adds nothing because no
  // failure came before it.
  const before = tell.mock.calls.length;
  vi.advanceTimersByTime(60 * 60_000);
  fail();
  answer();
  answer();
  expect(tell).toHaveBeenCalledTimes(before + 1);
});

describe('the signed-out latch', () => {
  const refused = { ok: false, error: { kind: 'auth' } };

  it('stops every engine once, and resumes only after a new token has cleared it', async () => {
    const latch = await import('./syncAuthLatch');
    const transport = latch.watchForSignedOut({
      push: async (answer: unknown) => answer,
      name: 'a transport',
    });
    const stop = vi.fn();
    latch.stopWhenSignedOut(stop);

    // The latch looks for the error kind 'auth' alone, so another refusal leaves sync running.
    expect(await transport.push({ ok: false, error: { kind: 'denied' } })).toMatchObject({ ok: false });
    expect(latch.isAuthRequired()).toBe(false);

    expect(await transport.push(refused)).toBe(refused);
    await transport.push(refused);
    expect(stop).toHaveBeenCalledOnce();

    // The check sits inside the callback because the order matters: the latch has to be open
    // before an engine is resumed.
    const resume = vi.fn(() => expect(latch.isAuthRequired()).toBe(false));
    latch.onAuthTokenChanged(null, resume);
    expect([latch.isAuthRequired(), resume.mock.calls.length]).toEqual([true, 0]);

    latch.onAuthTokenChanged('token', resume);
    expect(resume).toHaveBeenCalledOnce();
    // Clearing the latch notifies the same listeners, but the wrapper around `stop` calls it only
    // while a sign-in is required.
    expect(stop).toHaveBeenCalledOnce();
  });
});

describe('sync health', () => {
  // The reset also drops the paths that were set, so they are set again on the new instance before
  // the health module looks for its file.
  async function startProcess(userData: string) {
    vi.resetModules();
    const { setAppPaths } = await import('@backend/utils/appPaths');
    setAppPaths({ appRoot: userData, userData, isPackaged: false });
    return import('./syncHealth');
  }

  it('remembers the last clean cycle across launches, and tells of each once', async () => {
    const userData = tempFolder();
    const health = await startProcess(userData);
    const listener = vi.fn();
    health.syncHealthListeners.add(listener);

    const now = new Date('2026-09-14T10:03:27.512Z');
    health.recordCycleSucceeded(now);
    health.recordCycleSucceeded(now);

    expect(listener).toHaveBeenCalledOnce();
    // The new instance reads the time back from the file. The other two fields are not stored and
    // start at their defaults.
    expect((await startProcess(userData)).getSyncHealth()).toEqual({
      lastSyncedAt: '2026-09-14T10:03:27.512Z',
      stuck: null,
      cloudLibraryPaused: false,
    });
  });

  it('goes on without its file', async () => {
    const userData = tempFolder();
    // A folder in the place of the database file exists but cannot be opened. Reading and writing
    // both fail, and the time is then kept in memory alone.
    mkdirSync(join(userData, 'sync.db'));
    const health = await startProcess(userData);

    health.recordCycleSucceeded(new Date(0));
    expect(health.getSyncHealth().lastSyncedAt).toBe('1970-01-01T00:00:00.000Z');
  });

  it('calls changes stuck after six hours online, but not while support has paused the library', async () => {
    const health = await startProcess(tempFolder());
    // The oldest change dates from 0, so the third argument below is also the age of the wait.
    const waiting = { count: 3, oldestCreatedAtMs: 0 };

    // Exactly six hours is not yet over the limit, and seven hours offline do not count. One
    // millisecond past six hours online does.
    health.recomputeStuck(waiting, true, 6 * HOUR_MS);
    health.recomputeStuck(waiting, false, 7 * HOUR_MS);
    expect(health.getSyncHealth().stuck).toBeNull();
    health.recomputeStuck(waiting, true, 6 * HOUR_MS + 1);
    expect(health.getSyncHealth().stuck).toEqual({ count: 3, oldestAt: '1970-01-01T00:00:00.000Z' });

    health.noteCloudLibraryPaused();
    health.recomputeStuck(waiting, true, 7 * HOUR_MS);
    expect(health.getSyncHealth()).toMatchObject({ stuck: null, cloudLibraryPaused: true });

    // With nothing left to wait, the pause has nothing to hold up and is lifted, without a write
    // having been accepted.
    health.recomputeStuck({ count: 0, oldestCreatedAtMs: null }, true);
    expect(health.getSyncHealth().cloudLibraryPaused).toBe(false);
  });
});
