/*
 * Runs an HTTPS server on a port of its own that can be cut off and mended. `cut` raises `isCut`,
 * by which `FrontDoor` turns requests away, and then drops the open sockets. The server goes on
 * listening meanwhile, so the address still holds after `mend`.
 */
import { EventEmitter } from 'node:events';
import type { IncomingMessage, RequestListener } from 'node:http';
import { createServer, type Server } from 'node:https';
import type { Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import type { Certificate } from './certificate';

interface LineListeners {
  request: RequestListener;
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void;
}

/** One computer's own way to the cloud: a port that can be taken away from that computer alone. */
export class CloudLine extends EventEmitter<{ cut: [] }> {
  isCut = false;
  readonly #server: Server;
  readonly #sockets = new Set<Socket>();

  private constructor({ key, cert }: Certificate, { request, upgrade }: LineListeners) {
    super();
    this.#server = createServer({ key, cert }, request).on('upgrade', upgrade);
    this.#server.on('connection', (socket: Socket) => {
      this.#sockets.add(socket);
      socket.on('close', () => this.#sockets.delete(socket));
    });
  }

  static async open(certificate: Certificate, listeners: LineListeners): Promise<CloudLine> {
    const line = new CloudLine(certificate, listeners);
    await new Promise<void>((resolve, reject) => {
      // Port 0 lets the system pick a free one, and a failure to listen rejects `open`.
      line.#server.once('error', reject).listen(0, '127.0.0.1', resolve);
    });
    return line;
  }

  /** `https://localhost:1234` */
  get address(): string {
    const address = this.#server.address();
    if (typeof address !== 'object' || !address) throw new Error('The line is closed');
    return `https://localhost:${address.port}`;
  }

  cut(): void {
    this.isCut = true;
    // `FrontDoor` answers its waiting requests during this call, before the sockets are destroyed.
    this.emit('cut');
    // Last answers still go out.
    setImmediate(() => this.#hangUp());
  }

  mend(): void {
    this.isCut = false;
  }

  async close(): Promise<void> {
    // Hangs up first, since the server's `close` calls back only once its connections have ended.
    this.#hangUp();
    await new Promise((resolve) => this.#server.close(resolve));
  }

  #hangUp(): void {
    for (const socket of this.#sockets) socket.destroy();
  }
}
