/*
 * Checks both ways a step can go wrong: an ordinary failure is logged and answers null, while the
 * end of the session makes steps reject with the abort's reason, whatever their own result was.
 */
import { expect, test, vi } from 'vitest';
import { createStepRunner } from './guards';

test('a step that fails is named, and costs only itself', async () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const runStep = createStepRunner(new AbortController().signal);

  expect(await runStep('songs', () => Promise.reject(new Error('Disk full')))).toBeNull();
  // `.` does not match a line break, so the step's name must stand on the first line of the log.
  expect(logged.mock.lastCall?.join()).toMatch(/^.*IPC setup step failed.*songs/);
  expect(await runStep('slides', () => 'built')).toBe('built');
});

test.each([
  ['built', () => 'half a library'],
  ['failed', () => Promise.reject(new Error('The database is closed'))],
])('a step that %s as the session ended ends the set-up without a word', async (_, finish) => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const session = new AbortController();
  const runStep = createStepRunner(session.signal);
  const later = vi.fn();

  const cutOff = runStep('songs', () => {
    // Aborts while the step is running, so the check before it has already passed.
    session.abort();
    return finish();
  });
  await expect(cutOff).rejects.toBe(session.signal.reason);
  await expect(runStep('slides', later)).rejects.toBe(session.signal.reason);
  expect([later, logged].map((spy) => spy.mock.calls)).toEqual([[], []]);
});
