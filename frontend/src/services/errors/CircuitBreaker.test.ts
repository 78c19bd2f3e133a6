/*
 * Checks the breaker's whole cycle on fake timers: counting, opening, cooling down, and then
 * reopening or closing.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { CircuitBreaker } from './CircuitBreaker';

afterEach(() => vi.useRealTimers());

test('opens on errors within its window, and after the cool-down one error or success decides', () => {
  vi.useFakeTimers();
  const breaker = new CircuitBreaker({ name: 'test', threshold: 3 });

  breaker.recordError('IPC');
  // After a minute the first error no longer counts, so the two that follow stay below the
  // threshold of 3.
  vi.advanceTimersByTime(60_000);
  breaker.recordError('NETWORK');
  breaker.recordError('NETWORK');
  expect(breaker.shouldAllow()).toBe(true);

  breaker.recordError('IPC');
  // A success does not close the breaker while it is still cooling down.
  breaker.recordSuccess('IPC');
  expect([breaker.shouldAllow(), breaker.triggerCategory()]).toEqual([false, 'NETWORK']);

  vi.advanceTimersByTime(10_000);
  expect(breaker.shouldAllow()).toBe(true);
  // One error is enough here, despite the threshold.
  breaker.recordError('MEDIA');
  expect(breaker.getState()).toBe('OPEN');

  vi.advanceTimersByTime(10_000);
  breaker.recordSuccess('MEDIA');
  // The success closed the breaker, so a single error no longer opens it.
  breaker.recordError('MEDIA');
  expect(breaker.getState()).toBe('CLOSED');
});
