/*
 * Drives a RelayLink through repeated drops on fake timers and a fake network, and counts the
 * connections and the calls to gaveUp. Lives of 9 and 11 seconds fall on either side of the point
 * where the link stops trying.
 */
import { useNetwork } from '@backend/services/cloud/apiClient';
import { createLogger } from '@backend/utils/logger';
import { createFakeShell } from '@shell/testing/fakeShell';
import { expect, it, onTestFinished, vi } from 'vitest';
import { RelayLink } from './RelayLink';

it.each([
  { lastsMs: 9000, isGivenUp: true },
  { lastsMs: 11_000, isGivenUp: false },
])('gives up on a relay that drops every connection after $lastsMs ms: $isGivenUp', async (relay) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Takes chance out of the run, so the number of connections is the same each time.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  const { network } = createFakeShell();
  network.openSocket.mockImplementation(async () => {
    const socket = Object.assign(new EventTarget(), { readyState: 1, send() {}, close() {} });
    // The event waits for a timer, so the link has the socket in hand before it opens.
    setTimeout(() => socket.dispatchEvent(new Event('open')));
    setTimeout(() => socket.dispatchEvent(new Event('close')), relay.lastsMs);
    return socket;
  });
  useNetwork(network);

  const gaveUp = vi.fn();
  const link = new RelayLink(
    {
      getAddress: async () => 'wss://relay',
      opened() {},
      received() {},
      keepaliveFrame: () => ({ type: 'keepalive' }),
      lost: () => 'retry',
      retrying() {},
      gaveUp,
    },
    createLogger('RelayLink'),
  );
  link.start();
  // Gives 180 or 220 seconds in all, which any waits between connections also use up.
  await vi.advanceTimersByTimeAsync(20 * relay.lastsMs);
  link.stop();

  expect(gaveUp).toHaveBeenCalledTimes(relay.isGivenUp ? 1 : 0);
  expect(network.openSocket.mock.calls.length > 13).toBe(!relay.isGivenUp);
});
