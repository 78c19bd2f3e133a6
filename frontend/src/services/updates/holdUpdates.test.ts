/*
 * Moves the real stores and watches a stubbed bridge, to show that a call goes out when the
 * combined answer changes and not for each change in a store.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { setSeatDevices } from '@/stores/account/companionStore';
import { readSeatDevices } from '@/stores/account/seatDevices';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { holdUpdates } from './holdUpdates';

afterEach(() => vi.unstubAllGlobals());

it('holds updates back from the first sign of a service to the last', () => {
  const setSuppressed = vi.fn();
  vi.stubGlobal('appAPI', { update: { setSuppressed } });
  const { setListening } = useAutopilotControlStore.getState();
  const stop = holdUpdates();

  setListening(true);
  setSeatDevices(readSeatDevices({ phone: { deviceType: 'mobile' } }));
  setListening(false);
  // The phone joins before listening ends, so the answer stays true throughout and nothing is sent
  // for either step.
  expect(setSuppressed.mock.calls).toEqual([[false], [true]]);
  setSeatDevices([]);
  expect(setSuppressed).toHaveBeenLastCalledWith(false);

  stop();
  setListening(true);
  expect(setSuppressed).toHaveBeenCalledTimes(3);
  setListening(false);
});
