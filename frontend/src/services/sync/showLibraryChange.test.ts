import { expect, it, onTestFinished, vi } from 'vitest';
import { usePresetStore } from '@/stores/presets/presetStore';
import { showLibraryChange } from './showLibraryChange';

const live = vi.hoisted(() => ({ isPresenting: true }));
vi.mock('@/stores/live/liveSelectors', () => ({ selectIsPresentingLive: () => live.isPresenting }));

it('leaves the designs as they are until the show has ended, and then reads them once', async () => {
  const before = usePresetStore.getState();
  onTestFinished(() => void usePresetStore.setState(before));
  const refresh = vi.fn(async () => {});
  const reloadCachedPresets = vi.fn(async () => {});
  usePresetStore.setState({ refresh, reloadCachedPresets });

  showLibraryChange({ kinds: ['preset'] });
  showLibraryChange({ kinds: ['preset'] });
  await Promise.resolve();
  expect(refresh).not.toHaveBeenCalled();

  live.isPresenting = false;
  await vi.waitFor(() => expect(reloadCachedPresets).toHaveBeenCalledOnce());

  showLibraryChange({ kinds: ['preset'] });
  await vi.waitFor(() => expect(reloadCachedPresets).toHaveBeenCalledTimes(2));
});
