/*
 * Checks with fake timers and a mocked preset store that preset changes wait for the show to end,
 * and that two of them then lead to a single reload.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { usePresetStore } from '@/stores/presets/presetStore';
import { showLibraryChange } from './showLibraryChange';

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

  letShowRun(true);
  showLibraryChange({ kinds: ['preset'] });
  showLibraryChange({ kinds: ['preset'] });
  // A full minute with the show running must not start a refresh.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(refresh).not.toHaveBeenCalled();

  letShowRun(false);
  await vi.advanceTimersByTimeAsync(6000);
  expect(reloadCachedPresets).toHaveBeenCalledOnce();

  showLibraryChange({ kinds: ['preset'] });
  // With no show running, a new change is read without any delay.
  await vi.advanceTimersByTimeAsync(0);
  expect(reloadCachedPresets).toHaveBeenCalledTimes(2);
});
