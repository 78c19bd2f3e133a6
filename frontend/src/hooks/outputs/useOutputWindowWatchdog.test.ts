/*
 * Checks that a closed window is left alone while the page is leaving, and recovered once when it
 * no longer is. Fake timers drive the polling, and the mocked module lets the test change its
 * answer midway.
 */
import { renderHook } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { isPageLeaving } from '@/services/outputs/windows/pageLeaving';
import { useOutputWindowWatchdog } from './useOutputWindowWatchdog';

vi.mock('@/services/outputs/windows/pageLeaving');

test('a window lost during a quit comes back once the quit proves to be called off', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());

  const options = {
    outputId: 'projector',
    outputName: 'Projector',
    portalWindowRef: { current: { closed: true } },
    onWindowLost: vi.fn(),
    onDisableOutput: vi.fn(),
  };
  vi.mocked(isPageLeaving).mockReturnValue(true);
  onTestFinished(renderHook(() => useOutputWindowWatchdog(options)).unmount);

  vi.advanceTimersByTime(15_000);
  expect(options.onWindowLost).not.toHaveBeenCalled();

  vi.mocked(isPageLeaving).mockReturnValue(false);
  vi.advanceTimersByTime(15_000);
  // Polls run from 16 s to 30 s here. The first schedules the recovery for 16.5 s, and the later
  // ones skip the window already reported.
  expect(options.onWindowLost).toHaveBeenCalledOnce();
});
