/*
 * Drives the persistence service with fake timers and a mocked save, so that minutes of waiting
 * pass at once. Edits are made by calling the listener that the service hands to watch. The tests
 * cover when a save starts, that saves do not overlap, and what happens when they keep failing.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { TimelinePersistenceService } from './TimelinePersistenceService';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function startService() {
  const save = vi.fn(async () => {});
  const onGiveUp = vi.fn();
  const onStatus = vi.fn();
  let onChange = () => {};

  const service = new TimelinePersistenceService({
    save,
    onGiveUp,
    onStatus,
    watch(listener) {
      onChange = listener;
      return () => {};
    },
  });
  onTestFinished(service.start());

  // Waits before each edit, not after it, so the clock stands at the last edit when this returns.
  async function edit(count = 1, gapMs = 0) {
    for (let done = 0; done < count; done++) {
      await vi.advanceTimersByTimeAsync(gapMs);
      onChange();
    }
  }
  return { service, save, onGiveUp, onStatus, edit };
}

test('a burst of edits makes one save, three seconds after the last', async () => {
  const { save, edit } = startService();

  await edit(10, 200);
  await vi.advanceTimersByTimeAsync(2999);
  expect(save).not.toHaveBeenCalled();

  await vi.advanceTimersByTimeAsync(1);
  expect(save).toHaveBeenCalledOnce();

  await vi.advanceTimersByTimeAsync(120_000);
  expect(save).toHaveBeenCalledOnce();
});

test('editing without a pause is still saved every thirty seconds', async () => {
  const { save, edit } = startService();
  // The edits fall at 2, 4 and so on up to 62 seconds. The three-second pause never comes, so both
  // saves are due to the thirty-second limit.
  await edit(31, 2000);
  expect(save).toHaveBeenCalledTimes(2);
});

test('leaving the window saves at once, but only what is unsaved', async () => {
  const { save, edit } = startService();

  // Nothing is unsaved yet, so this blur must not save, nor may it make the edit after it save at
  // once.
  window.dispatchEvent(new Event('blur'));
  await edit();
  expect(save).not.toHaveBeenCalled();

  window.dispatchEvent(new Event('blur'));
  await vi.advanceTimersByTimeAsync(0);
  expect(save).toHaveBeenCalledOnce();
});

test('an edit made during a save is saved after it, and a flush waits its turn', async () => {
  const { service, save, edit } = startService();
  const slowSave = Promise.withResolvers<void>();
  save.mockReturnValueOnce(slowSave.promise);

  await edit();
  // The three seconds start the slow save, and the second edit then falls in the middle of it.
  // When that save ends, it must not mark the later edit as saved.
  await edit(1, 3000);
  slowSave.resolve();
  await vi.advanceTimersByTimeAsync(0);
  expect(service.hasUnsavedChanges).toBe(true);

  // This save never ends, so the flush behind it must not start a third.
  save.mockReturnValueOnce(new Promise(() => {}));
  await vi.advanceTimersByTimeAsync(3000);
  void service.flushNow();
  await vi.advanceTimersByTimeAsync(1000);
  expect(save).toHaveBeenCalledTimes(2);
});

test('after six failures it says so once, still counts the work as unsaved, and tries again on the next edit', async () => {
  const { service, save, onGiveUp, onStatus, edit } = startService();
  save.mockRejectedValue(new Error('disk full'));

  await edit();
  // Long enough for every retry. A seventh attempt within the two minutes would show in the count.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(save).toHaveBeenCalledTimes(6);
  expect(onGiveUp).toHaveBeenCalledOnce();
  expect(onStatus).toHaveBeenLastCalledWith('error');
  expect(service.hasUnsavedChanges).toBe(true);

  save.mockResolvedValue();
  await edit();
  await vi.advanceTimersByTimeAsync(3000);
  expect(onStatus).toHaveBeenLastCalledWith('saved');
  expect(service.hasUnsavedChanges).toBe(false);
});
