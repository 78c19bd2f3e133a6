/*
 * Drives `createOwnPort` with a fake driver that records its ports in opening order, so `made[0]`
 * is the input and `made[1]` the output. The tests cover traffic both ways, release after a
 * partial opening, and a module that fails to load.
 */
import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { createOwnPort } from './ownPort';

function portOnFakeDriver({ portsAllowed = 2 } = {}) {
  const made: FakePort[] = [];

  class FakePort extends EventEmitter {
    ignoreTypes = vi.fn();
    send = vi.fn();
    destroy = vi.fn();

    openVirtualPort() {
      // `push` returns the new length, so a port over the limit is recorded before it throws and
      // its `destroy` can still be inspected.
      if (made.push(this) > portsAllowed) throw new Error('No more ports');
    }
  }

  const onMessage = vi.fn();
  const loadNative = () => ({ Input: FakePort, Output: FakePort });
  return { made, onMessage, port: createOwnPort({ supported: true, loadNative, onMessage }) };
}

test('one pair of ports carries single messages until it is closed', () => {
  const { made, onMessage, port } = portOnFakeDriver();
  expect([port.open(), port.open(), made.length]).toEqual([{ ok: true }, { ok: true }, 2]);

  // Only the first passes: the others are too long, above 255, fractional or empty.
  for (const bytes of [[144, 1, 2], [144, 1, 2, 3], [256], [1.5], []]) port.send(bytes);
  made[0]?.emit('message', 0, [192, 1]);
  port.close();
  // Arrives after closing and must not reach `onMessage`.
  made[0]?.emit('message', 0, [192, 2]);

  expect(made[1]?.send.mock.calls).toEqual([[[144, 1, 2]]]);
  expect(onMessage.mock.calls).toEqual([[[192, 1]]]);
});

test('a port that half opened is released', () => {
  const { made, port } = portOnFakeDriver({ portsAllowed: 1 });

  expect(port.open()).toEqual({ ok: false, reason: 'openFailed' });
  expect(made.map(({ destroy }) => destroy.mock.calls.length)).toEqual([1, 1]);
});

test.each([
  [true, 'loadFailed'],
  [false, 'unsupported'],
])('a missing native module is only an answer (supported: %s)', (supported, reason) => {
  const loadNative = () => {
    throw new Error('Missing');
  };
  expect(createOwnPort({ supported, loadNative, onMessage: vi.fn() }).open()).toEqual({ ok: false, reason });
});
