import { expect, test, vi } from 'vitest';
import { createStepRunner } from './guards';

test('a failed step is named and costs only itself; one that the end of the session cuts off ends the set-up', async () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const session = new AbortController();
  const runStep = createStepRunner(session.signal);
  const later = vi.fn();

  expect(await runStep('songs', () => Promise.reject(new Error('Disk full')))).toBeNull();
  expect(logged.mock.lastCall?.join()).toMatch(/^.*IPC setup step failed.*songs/);

  const cutOff = runStep('presets', async () => {
    session.abort();
    throw new Error('The database is closed');
  });
  await expect(cutOff).rejects.toBe(session.signal.reason);
  await expect(runStep('thumbnails', later)).rejects.toBe(session.signal.reason);
  expect(later).not.toHaveBeenCalled();
  expect(logged).toHaveBeenCalledOnce();
});
