import { expect, test, vi } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { checkDisk, withdrawDiskNotice } from './diskProblemNotice';

test('a full disk is told at once while presenting, until a save goes through', async () => {
  vi.stubGlobal('appAPI', { system: { getDiskProblem: async () => 'full' } });
  useNotificationStore.getState().setPresentationLive(true);

  await checkDisk();
  expect(useNotificationStore.getState().banner?.message).toBe("This computer's disk is full");

  withdrawDiskNotice();
  expect(useNotificationStore.getState().banner).toBeNull();
});
