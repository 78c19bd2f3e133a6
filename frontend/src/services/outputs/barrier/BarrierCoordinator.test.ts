/*
 * Drives the shared coordinator and the real outputs store through whole cycles: frames are
 * staged, windows report that they are ready, and the flip generation and shown frames tell
 * whether a flip took place. Fake timers make the five-second limit exact. The coordinator is one
 * instance for all tests, so each test has to leave no cycle open.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { outputs, startWithOutputs, testFrame, testFrameSet } from '@/stores/live/testing/frames';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { barrierCoordinator as barrier } from './BarrierCoordinator';

const shownIds = () => Object.values(outputs().frames).map((frame) => frame?.frameId);
const toasts = () => useNotificationStore.getState().toasts.map(({ message }) => message);

beforeEach(() => {
  vi.useFakeTimers();
  useNotificationStore.getState().clearAll();
});
afterEach(() => {
  // Ends the cycle that a test has left open.
  vi.runAllTimers();
  vi.useRealTimers();
});

test('flips at once when no window is open, and not at all for the same picture', () => {
  startWithOutputs();
  const committed = vi.fn();
  // A callback that throws must not keep the later ones from running.
  outputs().registerOnCommit('broken', () => {
    throw new Error('broken');
  });
  outputs().registerOnCommit('test', committed);

  barrier.stageFrames(testFrameSet('a'));
  // These ids are already shown and nothing is staged any more, so no second cycle opens.
  barrier.stageFrames(testFrameSet('a'));

  expect(outputs().flipGeneration).toBe(1);
  expect(committed.mock.calls).toEqual([['a-main']]);
});

test('waits for every open window whose frame changed, then flips all roles together', () => {
  startWithOutputs('MAIN', 'STREAM');

  barrier.stageFrames(testFrameSet('a'));
  barrier.handleReadySignal('MAIN');
  expect(outputs().flipGeneration).toBe(0);
  barrier.handleReadySignal('STREAM');
  // The confidence role has no open window, so it is not waited for, but it flips along with the
  // others.
  expect(shownIds()).toEqual(['a-main', 'a-stream', 'a-confidence']);

  // Only MAIN gets a new id. STREAM is left out of the cycle, and MAIN's signal alone completes
  // it.
  barrier.stageFrames({ ...testFrameSet('a'), MAIN: testFrame('b-main') });
  barrier.handleReadySignal('MAIN');
  expect(shownIds()).toEqual(['b-main', 'a-stream', 'a-confidence']);
});

test('gives up on a stalled output after five seconds, and waits for it again once it has painted', () => {
  startWithOutputs('MAIN', 'STREAM');
  barrier.stageFrames(testFrameSet('a'));
  barrier.handleReadySignal('MAIN');

  vi.advanceTimersByTime(4999);
  expect(outputs().flipGeneration).toBe(0);
  vi.advanceTimersByTime(1);
  expect(shownIds()).toEqual(['a-main', 'a-stream', 'a-confidence']);
  expect(toasts()).toEqual(["Livestream didn't update in time"]);

  barrier.stageFrames(testFrameSet('b'));
  // STREAM was marked dead at the timeout, so the new slide waits for MAIN alone.
  expect(outputs().isBarrierComplete().pending).toEqual(['MAIN']);
  barrier.handleRecovery('STREAM');
  expect(outputs().isBarrierComplete().pending).toEqual(['MAIN', 'STREAM']);
});

test('newer slides give a stalled output no more time, and signals for older frames don’t count', () => {
  startWithOutputs('MAIN', 'STREAM');
  for (const name of ['a', 'b', 'c']) {
    barrier.stageFrames(testFrameSet(name));
    vi.advanceTimersByTime(1500);
    barrier.handleReadySignal('MAIN');
  }
  // STREAM has `c-stream` staged by now, so this signal is ignored.
  barrier.handleReadySignal('STREAM', 'b-stream');
  expect(outputs().flipGeneration).toBe(0);

  // STREAM has owed a slide since `a` at 0 ms. Three rounds of 1500 make 4500, so 500 more reach
  // its limit, although `c` was staged only at 3000.
  vi.advanceTimersByTime(500);
  expect([outputs().frames.MAIN?.frameId, ...outputs().deadOutputs]).toEqual(['c-main', 'STREAM']);
});

test('stops waiting for a role only when the last of its windows has closed', () => {
  startWithOutputs('STREAM', 'STREAM');
  barrier.stageFrames(testFrameSet('a'));

  outputs().unregisterLocalOutput('STREAM');
  expect(outputs().isBarrierComplete().pending).toEqual(['STREAM']);

  outputs().unregisterLocalOutput('STREAM');
  // With no window left, the hard timeout finds no late role to give up on, so no warning appears.
  vi.advanceTimersByTime(5000);
  expect(outputs().flipGeneration).toBe(1);
  expect(toasts()).toEqual([]);
});
