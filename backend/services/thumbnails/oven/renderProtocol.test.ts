/*
 * Checks, on fake timers, how often a render's time limit starts again, with the processor watch
 * replaced by a scripted one.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { withRenderTimeout } from './renderProtocol';

/**
 * Answers busy the given number of times, then idle. The count is shared by each watch that one
 * call makes.
 */
const busyFor = (limits: number) => () => () => limits-- > 0;

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

it('waits several limits on a busy computer, and one on another', async () => {
  const { promise, resolve } = Promise.withResolvers<string>();
  const late = withRenderTimeout(promise, 'late', 1000, busyFor(3));
  const hung = withRenderTimeout(promise, 'hung', 1000, busyFor(0)).catch(({ message }) => message);

  // Three busy answers start a fourth limit that runs until 4000 ms, so a picture at 3500 still
  // counts.
  await vi.advanceTimersByTimeAsync(3500);
  resolve('picture');
  expect(await late).toBe('picture');
  expect(await hung).toContain('timed out after 1000ms');
});

it('gives up at last', async () => {
  const outcome = withRenderTimeout(new Promise(() => {}), 'never', 1000, busyFor(99)).catch(
    ({ message }) => message,
  );

  // Six limits are the most, though the watch would go on answering busy.
  await vi.advanceTimersByTimeAsync(6000);
  expect(await outcome).toContain('timed out after 6000ms');
});
