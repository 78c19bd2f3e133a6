/*
 * Checks, with a stubbed bridge, that a simulated verse reaches the listeners for single verses
 * but not those for groups, and reaches none once they are removed.
 */
import { expect, test, vi } from 'vitest';
import { createListeningApi } from './listeningApi';

test('a detection can be played to the page, until its listeners are removed', () => {
  const stop = vi.fn();
  const invoke = vi.fn(async () => {});
  const api = createListeningApi({ invoke, send: vi.fn(), on: () => stop });
  const [first, second, ranges] = [vi.fn(), vi.fn(), vi.fn()];
  const stopFirst = api.onVerseDetected(first);
  api.onVerseDetected(second);
  api.onVerseGroupDetected(ranges);
  const verse = Object.create(null);

  api.simulateVerseDetection(verse);
  stopFirst();
  api.simulateVerseDetection(verse);
  expect([first.mock.calls, second.mock.calls, ranges.mock.calls]).toEqual([
    [[verse]],
    [[verse], [verse]],
    [],
  ]);

  api.removeAllListeners();
  stopFirst();
  api.simulateVerseDetection(verse);
  expect(second).toHaveBeenCalledTimes(2);
  // The three subscriptions share this one stub, so 3 means that the repeated `stopFirst` added no
  // call of its own.
  expect(stop).toHaveBeenCalledTimes(3);
  expect(invoke).not.toHaveBeenCalled();
});
