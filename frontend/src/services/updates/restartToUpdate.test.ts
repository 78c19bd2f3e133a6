/*
 * Tries the restart twice while the show runs: first with a registered output, then with the
 * earlier outputs put back.
 */
import { expect, it, vi } from 'vitest';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { restartToUpdate } from './restartToUpdate';

it('never restarts under a live show, however old the notice that offers it', async () => {
  const installNow = vi.fn().mockResolvedValue(true);
  vi.stubGlobal('appAPI', { update: { installNow } });
  const { outputs } = useUnifiedStore.getState();
  useUnifiedStore.setState({ outputs: { ...outputs, registeredLocalOutputs: new Set(['MAIN']) } });
  letShowRun(true);
  await restartToUpdate();
  expect(installNow).not.toHaveBeenCalled();

  // The show still runs here. Only the screens have gone, and that alone lets the install through.
  useUnifiedStore.setState({ outputs });
  await restartToUpdate();
  expect(installNow).toHaveBeenCalledOnce();
  letShowRun(false);
  vi.unstubAllGlobals();
});
