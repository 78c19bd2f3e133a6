/*
 * Drives the watch through changes of the display list, under a fake clock that steps over its 300
 * ms wait. The spies on notify show how many notices a loss gives and when one is withdrawn.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { notify } from '@/stores/notifications/notify';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { NO_DISPLAYS } from '@/stores/screens/displaysState';
import { normalizeDisplay } from '@/stores/screens/outputRecords';
import { watchForLostScreens } from './lostScreenNotice';

const store = useDisplaysStore.getState;
let stop = () => {};

/**
 * Puts exactly these displays in the list. They share a fingerprint, so an output can follow its
 * screen to a new id.
 */
function scan(...ids: number[]): Promise<void> {
  const displays = ids.map((id) => normalizeDisplay({ id, fingerprint: 'hd' }));
  vi.stubGlobal('appAPI', { screens: { getDisplays: async () => displays } });
  return store().refreshDisplays();
}

beforeEach(() => {
  vi.useFakeTimers();
  useDisplaysStore.setState(NO_DISPLAYS);
  stop = watchForLostScreens();
});
afterEach(() => {
  // Comes before the real clock returns, as it may clear a timer made with the fake one.
  stop();
  vi.useRealTimers();
});

test('a loss that a scan finds first is told once, even while presenting, and withdrawn when the screen is back', async () => {
  const [warning, dismiss] = [vi.spyOn(notify, 'warning'), vi.spyOn(notify, 'dismiss')];
  await scan(2);
  store().assignDisplay(2, 'MAIN');
  // The output is bound to display 3 by the time the watch looks, so no timer starts.
  await scan(3);
  vi.advanceTimersByTime(1000);
  expect(warning, 'moved to another port').not.toHaveBeenCalled();

  useNotificationStore.getState().setPresentationLive(true);
  await scan();
  // The late removal event finds display 3 gone from the list already, and adds no second notice.
  store().onDisplayRemoved(3);
  vi.advanceTimersByTime(1000);
  expect(warning.mock.calls).toEqual([['Audience screen was disconnected', expect.anything()]]);
  expect(useNotificationStore.getState().toasts).toMatchObject([{ kind: 'warning' }]);
  expect(dismiss).not.toHaveBeenCalled();

  await scan(4);
  expect(dismiss).toHaveBeenCalledOnce();
});

test('screens that are lost together are told together, the projector first', async () => {
  const warning = vi.spyOn(notify, 'warning');
  await scan(2, 3);
  store().assignDisplay(2, 'CONFIDENCE');
  store().assignDisplay(3, 'MAIN');

  store().onDisplayRemoved(2);
  // Within the 300 ms, so the second loss restarts the timer and joins the first.
  vi.advanceTimersByTime(50);
  store().onDisplayRemoved(3);
  vi.advanceTimersByTime(1000);
  // The labels follow the order of OUTPUT_ROLES, not that of the losses: the stage display went
  // first.
  expect(warning.mock.calls).toEqual([
    ['Audience screen and Stage display were disconnected', expect.anything()],
  ]);
});
