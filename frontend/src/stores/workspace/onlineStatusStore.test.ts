/*
 * Checks that a connectivity check without an answer ends as offline after 5000 ms, and that a
 * late answer still corrects the store.
 */
import { expect, test, vi } from 'vitest';
import { checkConnectivity, useOnlineStatusStore } from './onlineStatusStore';

test('counts as offline while nobody answers, and as online once the answer comes after all', async () => {
  vi.useFakeTimers();
  const answer = Promise.withResolvers<boolean>();
  vi.stubGlobal('appAPI', { connectivity: { isOnline: () => answer.promise } });

  const check = checkConnectivity();
  await vi.advanceTimersByTimeAsync(5000);
  expect(await check).toBe(false);
  expect(useOnlineStatusStore.getState()).toEqual({ isOnline: false, checked: true });

  answer.resolve(true);
  // Advancing by zero lets the promise's callbacks run first.
  await vi.advanceTimersByTimeAsync(0);
  expect(useOnlineStatusStore.getState().isOnline).toBe(true);
});
