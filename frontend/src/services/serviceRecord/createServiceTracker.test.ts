/*
 * Tests when a service begins and ends, on a clock that moves only when a test says so. `at` sets
 * the minute, fires the quiet timer if it is due, and returns the tracker for the next event. What
 * the listeners hear is gathered in `told`, with times in minutes, so one comparison covers the
 * order, the bounds, the reason and whether the service counted.
 */
import { expect, it, test, vi } from 'vitest';
import { createServiceTracker } from './createServiceTracker';

const MINUTE = 60_000;

/** A tracker at midnight of the epoch, with what it told its listeners. */
function track() {
  // One slot is enough, because the tracker disarms its timer before it sets the next.
  const timer = { due: Number.POSITIVE_INFINITY, run: () => {} };
  let now = 0;
  const tracker = createServiceTracker({
    now: () => now,
    setTimer(run, delayMs) {
      Object.assign(timer, { run, due: now + delayMs });
      return () => Object.assign(timer, { due: Number.POSITIVE_INFINITY });
    },
  });

  const told: unknown[] = [];
  tracker.subscribeServiceStarted(() => told.push('started'));
  tracker.subscribeServiceEnded(({ startedAt, endedAt, endReason, countsAsService }) =>
    told.push([startedAt / MINUTE, endedAt / MINUTE, endReason, countsAsService]),
  );

  return {
    tracker,
    told,
    // Asleep moves the clock without firing the timer, so the next event has to notice the missed
    // deadline itself.
    at(minute: number, { asleep = false } = {}) {
      now = minute * MINUTE;
      if (!asleep && timer.due <= now) timer.run();
      return tracker;
    },
  };
}

test('a service runs from its first slide to its last, and ends when nothing follows for 45 minutes', () => {
  const { at, told, tracker } = track();
  at(0).slidePresented('a', 'grace');
  at(30).slidePresented('b', 'grace');
  // The slide is already live, so the last activity stays at minute 30 and the deadline at 30 + 45
  // = 75.
  at(50).slidePresented('b', 'grace');
  expect(at(74).getOpenService()).toMatchObject({ startedAt: 0 });

  at(75);
  expect(told).toEqual(['started', [0, 30, 'quiet', true]]);
  expect(tracker.getOpenService()).toBeNull();
});

test('what a loop shows by itself keeps no service going, and begins none', () => {
  const { at, told, tracker } = track();
  at(0).slidePresented('a', 'grace');
  at(30).slidePresented('loop 1', 'grace');
  for (let minute = 31; minute < 100; minute++) at(minute).slidePresented(`loop ${minute}`, 'grace', true);
  expect(told).toEqual(['started', [0, 30, 'quiet', true]]);
  expect(tracker.getOpenService()).toBeNull();
});

test('a slide after a silence that the computer slept through opens the next service', () => {
  const { at, told } = track();
  at(0).slidePresented('a', 'grace');
  at(10).slidePresented('b', 'grace');
  // The deadline passed at minute 55, so even the same slide id is no repeat. One event ends the
  // old service and opens the next. Ten minutes is under the minimum of 20, hence false.
  at(600, { asleep: true }).slidePresented('b', 'grace');

  expect(told).toEqual(['started', [0, 10, 'quiet', false], 'started']);
});

test('a service ends where another church signs in and begins its own', () => {
  const { at, told, tracker } = track();
  at(0).slidePresented('a', 'grace');
  at(25).slidePresented('b', 'grace');
  // A slide without an account still counts as activity, which moves the end to minute 30.
  at(30).slidePresented('a', null);
  at(40).listeningChanged(true, 'hope');
  at(41).slidePresented('c', 'hope');
  expect(told).toEqual(['started', [0, 30, 'quiet', true], 'started']);
  expect(tracker.getOpenService()).toMatchObject({ startedAt: 40 * MINUTE });
});

test('a service that began without an account goes on when a church signs in, and is then its own', () => {
  const { at, told } = track();
  at(0).slidePresented('a', null);
  // The service takes the first church that it meets, so the slide from another one at minute 30
  // ends it.
  at(25).slidePresented('b', 'grace');
  expect(told).toEqual(['started']);
  at(30).slidePresented('c', 'hope');
  expect(told).toEqual(['started', [0, 25, 'quiet', true], 'started']);
});

test('the microphone opens a service too, and quitting ends it with the last words', () => {
  const { at, told } = track();
  at(0).listeningChanged(false, 'grace');
  expect(told).toEqual([]);

  at(1).listeningChanged(true, 'grace');
  at(2).listeningChanged(true, 'grace');
  // The microphone is still on, so the service ends at the quit and not at its last activity in
  // minute 1.
  at(40).appQuit();
  at(41).appQuit();
  expect(told).toEqual(['started', [1, 40, 'app-quit', true]]);
});

test('a sermon without a slide goes on while it is heard, but talk in the foyer does not go on for ever', () => {
  const { at, told } = track();
  at(0).speechHeard();
  expect(told).toEqual([]);

  at(0).slidePresented('a', 'grace');
  // Speech carries up to 120 minutes after the slide. From 125 on it no longer moves the last
  // activity, so the timer ends the service at 120 + 45 = 165, and later speech opens none.
  for (let minute = 5; minute <= 300; minute += 5) at(minute).speechHeard();
  expect(told).toEqual(['started', [0, 120, 'quiet', true]]);
});

it('tells every listener, whatever another one does', () => {
  const { at, told, tracker } = track();
  const broken = vi.fn(() => {
    throw new Error('broken');
  });
  const stop = tracker.subscribeServiceEnded(broken);
  const last = vi.fn();
  tracker.subscribeServiceEnded(last);

  at(0).slidePresented('a', 'grace');
  at(0).appQuit();
  stop();
  at(1).slidePresented('a', 'grace');
  at(1).appQuit();

  // The listener that threw was called once before it was removed. The one added after it heard
  // both ends, and `told` holds two starts and two ends.
  expect([broken.mock.calls.length, last.mock.calls.length, told.length]).toEqual([1, 2, 4]);
});
