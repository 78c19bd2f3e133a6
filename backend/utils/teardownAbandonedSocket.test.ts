/*
 * Tears down a socket in mid-handshake, in both modes.
 */
import { expect, it, vi } from 'vitest';
import { WebSocket } from 'ws';
import { teardownAbandonedSocket } from './teardownAbandonedSocket';

it.each(['close', 'terminate'] as const)(
  'lets go of a connecting socket without a sound (%s)',
  async (mode) => {
    const socket = new WebSocket('ws://127.0.0.1:9');
    const heard = vi.fn();
    socket.on('error', heard).on('close', heard);

    teardownAbandonedSocket(socket, mode);
    // Added after the teardown, so this listener survives and tells when the close has come.
    await new Promise((resolve) => socket.on('close', resolve));

    expect(heard).not.toHaveBeenCalled();
  },
);
