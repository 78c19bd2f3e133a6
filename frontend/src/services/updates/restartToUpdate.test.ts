import { expect, it, vi } from 'vitest';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { restartToUpdate } from './restartToUpdate';

it('never restarts under a live show, however old the notice that offers it', async () => {
  const installNow = vi.fn().mockResolvedValue(true);
  vi.stubGlobal('appAPI', { update: { installNow } });
  const { outputs, live } = useUnifiedStore.getState();
  useUnifiedStore.setState({
    outputs: { ...outputs, registeredLocalOutputs: new Set(['MAIN']) },
    live: { ...live, isPresenting: true },
  });
  await restartToUpdate();
  expect(installNow).not.toHaveBeenCalled();

  useUnifiedStore.setState({ outputs, live });
  await restartToUpdate();
  expect(installNow).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
});
