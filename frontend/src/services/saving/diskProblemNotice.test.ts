/*
 * Walks one notice through a full, an almost full and a mended disk, with the bridge and the clock
 * faked so that the interval set by checkDisk runs on demand.
 */
import { expect, test, vi } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { checkDisk } from './diskProblemNotice';

test('a full disk is told at once while presenting, and with each failure, until what had to wait can be saved', async () => {
  vi.useFakeTimers();
  const getDiskProblem = vi.fn(async (): Promise<string | null> => 'full');
  vi.stubGlobal('appAPI', { system: { getDiskProblem } });
  const onMended = vi.fn();
  const banner = () => useNotificationStore.getState().banner;
  useNotificationStore.getState().setPresentationLive(true);

  await checkDisk(onMended);
  // Six rechecks, one every 10 seconds, find the same state and return before they reach onMended.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(banner()?.message).toBe("This computer's disk is full");
  expect(onMended).not.toHaveBeenCalled();

  useNotificationStore.getState().dismissBanner('disk-problem', { user: true });
  await checkDisk(onMended);
  expect(banner()).not.toBeNull();

  // The first recheck calls onMended, as an almost full disk still takes a save; the other five
  // see no change.
  getDiskProblem.mockResolvedValue('almost-full');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(banner()?.message).toBe("This computer's disk is almost full");
  expect(onMended).toHaveBeenCalledOnce();

  getDiskProblem.mockResolvedValue(null);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(banner()).toBeNull();
});
