/*
 * Drives the reporter against a fake relay, a temporary folder and a fake clock, so that a month
 * of waiting takes no time. The tests report tokens, let pending promises run with `settle` and
 * then read the relay's recorded calls. Two reporters on one folder stand for two launches.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DAY_MS } from '@shared/utils/durations';
import { beforeEach, expect, it, vi } from 'vitest';
import { tempFolder } from '../../testing/tempFolder';
import { FumsReporter, type UsageRelay } from './FumsReporter';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  return () => vi.useRealTimers();
});

/** A relay that answers these statuses in turn, and then takes everything. */
function start(statuses: (number | undefined)[] = [], dataFolder = tempFolder()) {
  const relay = {
    isReady: vi.fn(() => true),
    send: vi.fn<UsageRelay['send']>(async () =>
      statuses.length > 0 ? { ok: false, status: statuses.shift() } : { ok: true },
    ),
  };
  const reporter = new FumsReporter(dataFolder, relay);
  const batches = () => relay.send.mock.calls.map(([events]) => events.map(({ t }) => t));
  return { dataFolder, relay, reporter, batches, settle: () => vi.advanceTimersByTimeAsync(0) };
}

it('keeps what could not be sent for the next launch, under the same device, but not for ever', async () => {
  const first = start();
  first.relay.isReady.mockReturnValue(false);
  for (const token of ['old', '', 'x'.repeat(513)]) first.reporter.report(token);
  vi.setSystemTime(Date.now() + 20 * DAY_MS);
  first.reporter.report('new');
  first.reporter.persistNow();
  expect(first.relay.send).not.toHaveBeenCalled();

  // Now 'old' is 31 days of age and past the limit of 30, while 'new' is 11 days old and still
  // goes out.
  vi.setSystemTime(Date.now() + 11 * DAY_MS);
  const second = start([], first.dataFolder);
  second.reporter.report('newest');
  await second.settle();
  // The constructor is already sending 'new' when 'newest' arrives, so the two go in separate
  // batches.
  expect(second.batches()).toEqual([['new'], ['newest']]);

  const events = second.relay.send.mock.calls.flatMap(([sent]) => sent);
  const deviceId = readFileSync(join(first.dataFolder, 'fums-device-id.txt'), 'utf8');
  expect(new Set(events.map(({ dId }) => dId))).toEqual(new Set([deviceId]));
  // A queued event keeps the session it was reported in, so 'new' bears the first launch's id.
  expect(new Set(events.map(({ sId }) => sId)).size).toBe(2);

  // The emptied queue reaches the disk only after the save delay, and then as a removed file.
  await vi.advanceTimersByTimeAsync(3000);
  expect(existsSync(join(first.dataFolder, 'fums-queue.json'))).toBe(false);
});

it.each([
  { name: 'no answer', statuses: [undefined], tries: 2, atToken: 2 },
  { name: 'a lasting fault', statuses: [503, 503], tries: 2, atToken: 3 },
  { name: 'a refused sign-in', statuses: [401], tries: 1, atToken: 2 },
  { name: 'a refused report', statuses: [422], tries: 1, atToken: 1 },
])('after $name, sends again when it may help', async ({ statuses, tries, atToken }) => {
  const { relay, reporter, settle } = start(statuses);
  reporter.report('token');
  await settle();
  expect(relay.send).toHaveBeenCalledTimes(tries);

  // A lasting fault and a refused sign-in leave the token queued behind a pause, which this lifts;
  // a refused report has been dropped, so its count stays at 1.
  reporter.flushQueue();
  await settle();
  expect(relay.send).toHaveBeenCalledTimes(atToken);
});

it('sends the oldest first, fifty at a time', async () => {
  const { relay, reporter, batches, settle } = start();
  relay.isReady.mockReturnValue(false);
  for (let index = 0; index < 2060; index++) reporter.report(`${index}`);

  relay.isReady.mockReturnValue(true);
  reporter.flushQueue();
  await settle();
  // The queue holds 2000, so of 2060 tokens 0 to 59 fall out, and the rest makes 2000 / 50 = 40
  // batches.
  expect([batches().length, batches()[0]?.[0], batches()[0]?.length]).toEqual([40, '60', 50]);
});
