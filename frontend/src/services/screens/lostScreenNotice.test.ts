import { expect, onTestFinished, test, vi } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { notify } from '@/stores/notifications/notify';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { normalizeDisplay } from '@/stores/screens/outputRecords';
import { watchForLostScreens } from './lostScreenNotice';

test('a loss that a scan finds first is told once, even while presenting, and withdrawn when the screen is back', async () => {
  const [warning, dismiss] = [vi.spyOn(notify, 'warning'), vi.spyOn(notify, 'dismiss')];
  const store = useDisplaysStore.getState();
  const scan = (...ids: number[]) => {
    const displays = ids.map((id) => normalizeDisplay({ id, fingerprint: 'hd' }));
    vi.stubGlobal('appAPI', { screens: { getDisplays: async () => displays } });
    return store.refreshDisplays();
  };
  onTestFinished(watchForLostScreens());

  await scan(2);
  store.assignDisplay(2, 'MAIN');
  await scan(3);
  expect(warning, 'moved to another port').not.toHaveBeenCalled();

  useNotificationStore.getState().setPresentationLive(true);
  await scan();
  store.onDisplayRemoved(3);
  expect(warning.mock.calls).toEqual([['Audience screen was disconnected', expect.anything()]]);
  expect(useNotificationStore.getState().toasts).toMatchObject([{ kind: 'warning' }]);
  expect(dismiss).not.toHaveBeenCalled();

  await scan(4);
  expect(dismiss).toHaveBeenCalledOnce();
});
