import { expect, onTestFinished, test, vi } from 'vitest';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportLiveItem } from './reportLiveItem';

test('what is on the screens is told again until it arrives, and never what was there before', async () => {
  vi.useFakeTimers();
  const sendLiveItem = vi
    .fn(async (_kind: string) => ({ ok: true }))
    .mockRejectedValueOnce(new Error('no handler'));
  vi.stubGlobal('appAPI', { cloudSettings: { relayUrl: 'ws://relay' } });
  vi.stubGlobal('aiAPI', { sendLiveItem });
  const stop = reportLiveItem();
  onTestFinished(() => {
    stop?.();
    vi.useRealTimers();
  });
  await vi.advanceTimersByTimeAsync(2000);
  expect(sendLiveItem.mock.calls).toEqual([['other'], ['other']]);

  sendLiveItem.mockRejectedValueOnce(new Error('no handler'));
  const { live, outputs } = useUnifiedStore.getState();
  useUnifiedStore.setState({ outputs: { ...outputs, registeredLocalOutputs: new Set(['MAIN']) } });
  live.setCurrent({ kind: 'songLyrics', presetId: '' });
  live.clearLive();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sendLiveItem.mock.calls.slice(2)).toEqual([['song'], ['other']]);
});
