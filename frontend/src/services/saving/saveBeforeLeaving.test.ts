/*
 * Runs saveBeforeLeaving against scripted outcomes of flushNow, and checks that it ends in time
 * and records a dirty exit just when unsaved work is left behind.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { saveBeforeLeaving } from './saveBeforeLeaving';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const works = async () => {};
const fails = () => Promise.reject(new Error('locked'));
/**
 * Never settles, so the 4000 ms limit has to end the wait.
 */
const hangs = () => new Promise<void>(() => {});

test.each([
  { name: 'a save that works the second time', tries: [fails, works], hasUnsavedChanges: true, dirty: false },
  { name: 'two failures', tries: [fails, fails], hasUnsavedChanges: true, dirty: true },
  { name: 'a save that hangs', tries: [hangs], hasUnsavedChanges: true, dirty: true },
  { name: 'a retry that hangs', tries: [fails, hangs], hasUnsavedChanges: true, dirty: true },
  { name: 'failures with nothing to lose', tries: [fails, fails], hasUnsavedChanges: false, dirty: false },
])(
  '$name is settled within the wait of a quit (dirty exit: $dirty)',
  async ({ tries, hasUnsavedChanges, dirty }) => {
    const recordDirtyExit = vi.fn(works);
    const done = vi.fn();
    vi.stubGlobal('appAPI', { crash: { recordDirtyExit } });

    void saveBeforeLeaving({ flushNow: () => (tries.shift() ?? hangs)(), hasUnsavedChanges }).then(done);
    // 4500 ms lies past that limit, which covers both tries together, and short of the five
    // seconds that a quit waits.
    await vi.advanceTimersByTimeAsync(4500);

    expect(done).toHaveBeenCalled();
    expect(recordDirtyExit).toHaveBeenCalledTimes(dirty ? 1 : 0);
  },
);
