/*
 * Drives the guard through the real stores: the online flag is set from outside, and the warning
 * is read back from the notification history.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { useOnlineGuard } from './useOnlineGuard';

test('holds an action back while offline, with one warning for a run of presses', () => {
  const action = vi.fn();
  const { result } = renderHook(useOnlineGuard);

  act(() => useOnlineStatusStore.setState({ isOnline: false }));
  result.current.guardOnlineAction(action, 'the store');
  // This press falls within the 3000 ms that the first one opened, so the history keeps one entry,
  // the one naming the store.
  result.current.guardOnlineAction(action);
  expect(action).not.toHaveBeenCalled();
  expect(useNotificationStore.getState().history).toMatchObject([
    { description: 'Connect to the internet to use the store.' },
  ]);

  // `act` renders the hook again, so `result.current` below is a guard that has read the new flag.
  act(() => useOnlineStatusStore.setState({ isOnline: true }));
  result.current.guardOnlineAction(action);
  expect(action).toHaveBeenCalledOnce();
});
