/*
 * Tests the re-attaching subscription on fake timers. The helper `subscribe` records the report
 * callbacks of each attach, so a test can play the listener and count the attempts.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { createResilientSubscription } from './resilientSubscription';

type Report = Parameters<Parameters<typeof createResilientSubscription>[0]['attach']>[0];

const SETTLE_MS = 1;

beforeEach(() => {
  vi.useFakeTimers();
  // No jitter.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  return () => vi.useRealTimers();
});

function subscribe(attach?: (report: Report) => Promise<() => void>) {
  const reports: Report[] = [];
  const detach = vi.fn();
  const subscription = createResilientSubscription({
    name: 'team',
    attach: (report) => {
      reports.push(report);
      return attach?.(report) ?? Promise.resolve(detach);
    },
  });
  return { subscription, reports, detach, latest: () => reports.at(-1) };
}

it('waits longer after each failure, up to a minute, and starts over once the listener has spoken', async () => {
  const { reports, detach, latest } = subscribe();

  // The index counts the failures so far. Waits double from one second, and the seventh, 64 by
  // doubling, is capped at 60.
  for (const [failures, seconds] of [1, 2, 4, 8, 16, 32, 60, 60].entries()) {
    // Lets the attach promise resolve, so that there is a clean-up to call when the error comes.
    await vi.advanceTimersByTimeAsync(SETTLE_MS);
    latest()?.onError('lost');
    // The first error has already given this listener up, so a second must neither detach nor
    // schedule again.
    latest()?.onError('lost again');
    expect(detach).toHaveBeenCalledTimes(failures + 1);

    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1);
    expect(reports).toHaveLength(failures + 1);
    await vi.advanceTimersByTimeAsync(1);
    expect(reports).toHaveLength(failures + 2);
  }

  latest()?.onPayload();
  latest()?.onError('lost');
  await vi.advanceTimersByTimeAsync(1000);
  // Nine attaches came from the loop; the tenth follows after one second because the payload reset
  // the delay.
  expect(reports).toHaveLength(10);
});

it('tries again when a listener cannot even be attached', async () => {
  const { subscription, reports } = subscribe(() => Promise.reject(new Error('no connection')));

  // Resolves although the attach was rejected, since that failure only schedules a retry.
  await subscription.ready;
  await vi.advanceTimersByTimeAsync(1000);
  expect(reports).toHaveLength(2);
});

it('attaches nothing once stopped, and lets go of a listener that comes too late', async () => {
  const late = Promise.withResolvers<() => void>();
  const detach = vi.fn();
  const { subscription, reports } = subscribe(() => late.promise);

  // The attach is still pending here, so its clean-up can run only once it arrives.
  subscription.stop();
  late.resolve(detach);
  await subscription.ready;
  expect(detach).toHaveBeenCalledOnce();

  reports[0]?.onError('lost');
  await vi.advanceTimersByTimeAsync(120_000);
  expect(reports).toHaveLength(1);
});
