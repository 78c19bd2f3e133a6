import type { WebSocket } from 'ws';

const NORMAL_CLOSURE = 1000;

/** Gives up on a socket: none of its handlers runs again. "terminate" is for a peer that has gone silent. */
export function teardownAbandonedSocket(
  socket: WebSocket,
  mode: 'close' | 'terminate',
  closeReason = 'source_stopped',
): void {
  socket.removeAllListeners();
  // A socket that is still connecting reports its aborted handshake later, and an unheard error ends the process.
  socket.on('error', () => {});

  try {
    if (mode === 'close') socket.close(NORMAL_CLOSURE, closeReason);
    else socket.terminate();
  } catch {
    // It is gone either way.
  }
}
