import { expect, it, onTestFinished, vi } from 'vitest';
import { usePresetStore } from '@/stores/presets/presetStore';
import { showLibraryChange } from './showLibraryChange';

const live = vi.hoisted(() => ({ isPresenting: true }));
vi.mock('@/stores/live/liveSelectors', () => ({ selectIsPresentingLive: () => live.isPresenting }));

it('leaves the designs as they are until the show has ended, and then reads them once', async () => {
  vi.useFakeTimers();
  const before = usePresetStore.getState();
  onTestFinished(() => {
    vi.useRealTimers();
    usePresetStore.setState(before);
  });
  const refresh = vi.fn(async () => {});
  const reloadCachedPresets = vi.fn(async () => {});
  usePresetStore.setState({ refresh, reloadCachedPresets });

  showLibraryChange({ kinds: ['preset'] });
  showLibraryChange({ kinds: ['preset'] });
  await vi.advanceTimersByTimeAsync(60_000);

  // The projector's cable comes loose.
  live.isPresenting = false;
  await vi.advanceTimersByTimeAsync(3000);
  live.isPresenting = true;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(refresh).not.toHaveBeenCalled();

  live.isPresenting = false;
  await vi.advanceTimersByTimeAsync(6000);
  expect(reloadCachedPresets).toHaveBeenCalledOnce();

  showLibraryChange({ kinds: ['preset'] });
  await vi.advanceTimersByTimeAsync(0);
  expect(reloadCachedPresets).toHaveBeenCalledTimes(2);
});
