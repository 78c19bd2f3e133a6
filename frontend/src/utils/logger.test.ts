/*
 * Checks the logger through its ring of recent lines. The tests share that ring, so the later ones
 * look only at its newest lines.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createRendererLogger, getRecentRendererLogs, setRendererErrorSink } from './logger';

const logger = createRendererLogger('Test');
/**
 * Cuts off the time of day, which differs on every run.
 */
const lastLines = (count: number) =>
  getRecentRendererLogs()
    .slice(-count)
    .map((line) => line.replace(/^\d\d:\d\d:\d\d\.\d{3} /, ''));

afterEach(() => vi.useRealTimers());

test('the ring keeps the last fifty notable lines', () => {
  for (let line = 1; line <= 51; line++) logger.warn(`line ${line}`);
  logger.info('quiet');

  expect(lastLines(99)).toHaveLength(50);
  expect(lastLines(99)[0]).toBe('WARN [Test] line 2');
});

test('neither circular data nor a failing sink reaches the caller', () => {
  const circular: Record<string, unknown> = {};
  circular.self = circular;
  setRendererErrorSink(() => {
    throw new Error('sink');
  });

  logger.live('state', circular);
  logger.error('failed');
  expect(lastLines(2)).toEqual(['LIVE [Test] state [Object with circular reference]', 'ERROR [Test] failed']);
});

test('repeats within a window become one summary', () => {
  vi.useFakeTimers();
  for (let call = 0; call < 3; call++) logger.throttle('key', 1500, 'warn', 'slow');
  vi.advanceTimersByTime(1500);

  // The first call is logged at once; the summary counts all three and rounds 1.5 seconds to 2.
  expect(lastLines(2)).toEqual(['WARN [Test] slow', 'WARN [Test] slow (x3 in 2s)']);
});
