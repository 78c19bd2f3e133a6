/*
 * Binds the first free port of a list and hands over the sockets that pass the upgrade checks. A
 * new connection first meets the socket limits and a 5 s time-out; its upgrade request then goes
 * through refuseUpgrade, the caller's admits and the ws handshake before onConnection is called.
 * The result is either a listener or a string saying why no port could be opened, so callers have
 * to tell the two apart.
 */
import { once } from 'node:events';
import type { Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { MAX_CLIENT_FRAME_BYTES } from '@shared/controlLink/protocol';
import type { ListenFailure } from '@shared/controlLink/status';
import { errorCode } from '@shared/utils/errorName';
import { createServer, STATUS_CODES } from '@shell/common/nodeHttp';
import type { WebSocket } from 'ws';
import { noteRefusal } from './log';
import { isLoopbackIPv4, toPlainIPv4 } from './networkAddress';
import { refuseUpgrade } from './upgradeGuard';

const HANDSHAKE_TIMEOUT_MS = 5000;
const MAX_SOCKETS = 48;
/** The other half stays free for this computer. */
const NETWORK_SOCKET_LIMIT = 24;

export interface Listener {
  port: number;
  network: boolean;
  /** Also drops every socket still in its handshake. Upgraded connections stay open. */
  close(): void;
}

interface ListenerOptions {
  ports: readonly number[];
  network: boolean;
  admits(address: string): boolean;
  onConnection(socket: WebSocket, address: string): void;
  onError(error: Error): void;
}

/** Opens a port that takes WebSocket upgrades and nothing else. */
export async function openListener(options: ListenerOptions): Promise<Listener | ListenFailure> {
  const { network } = options;
  const { WebSocketServer } = await import('ws');
  const webSockets = new WebSocketServer({
    noServer: true,
    clientTracking: false,
    maxPayload: MAX_CLIENT_FRAME_BYTES,
  });

  const server = createServer((_request, response) => response.writeHead(426, { Connection: 'close' }).end());
  applyConnectionLimits(server);

  server.on('upgrade', (request, socket, head) => {
    // Without a listener, an error on the socket would be thrown and could end the process.
    socket.on('error', () => noteRefusal('upgradeSocketError'));

    const address = toPlainIPv4(request.socket.remoteAddress);
    // Once close() has run, the server no longer listens, and an upgrade still under way is
    // refused as stale.
    const refusal = server.listening ? refuseUpgrade(request, network) : 'stale';

    if (refusal) refuse(socket, 403, refusal);
    else if (!options.admits(address)) refuse(socket, 503, 'tooManyFromAddress');
    else webSockets.handleUpgrade(request, socket, head, (opened) => options.onConnection(opened, address));
  });

  const port = await listenOnFirstFreePort(server, network, options.ports);
  if (typeof port !== 'number') return port;

  // Attached only after binding, since a failed attempt on a port is reported through once().
  server.on('error', (error) => server.listening && options.onError(error));
  return {
    port,
    network,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}

function refuse(socket: Duplex, status: number, reason: string): void {
  const reply = `HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\nConnection: close\r\nContent-Length: 0\r\n\r\n`;

  noteRefusal(reason);
  socket.end(reply, () => socket.destroy());
}

function applyConnectionLimits(server: Server): void {
  // Counts open sockets from other devices, upgraded ones included, until they close.
  let networkSockets = 0;

  server.maxConnections = MAX_SOCKETS;
  server.headersTimeout = HANDSHAKE_TIMEOUT_MS;
  server.requestTimeout = HANDSHAKE_TIMEOUT_MS;

  server.on('connection', (socket) => {
    // The server's own time-outs are swept only every 30 s. The upgrade clears this one.
    socket.setTimeout(HANDSHAKE_TIMEOUT_MS, () => socket.destroy());
    if (isLoopbackIPv4(socket.remoteAddress)) return;

    // With 24 counted, the next one is destroyed before it is counted, so its close must not lower
    // the number.
    if (networkSockets >= NETWORK_SOCKET_LIMIT) {
      socket.destroy();
      return;
    }
    networkSockets++;
    socket.once('close', () => networkSockets--);
  });
}

async function listenOnFirstFreePort(
  server: Server,
  network: boolean,
  ports: readonly number[],
): Promise<number | ListenFailure> {
  for (const port of ports) {
    try {
      // If the server emits an error first, once() rejects, which turns a failed bind into an
      // exception.
      await once(
        server.listen({ host: network ? '0.0.0.0' : '127.0.0.1', port, exclusive: true }),
        'listening',
      );

      const bound = server.address();
      // Asking for port 0 lets the system choose, so the number is read back from the server.
      return typeof bound === 'object' && bound ? bound.port : port;
    } catch (error) {
      // Only a port already in use leads on to the next; another error ends the search.
      if (errorCode(error) !== 'EADDRINUSE') return network ? 'networkUnavailable' : 'other';
    }
  }
  return 'portsInUse';
}
