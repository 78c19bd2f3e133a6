/*
 * Plays the device's end of the control link over a real WebSocket. Incoming frames are parsed
 * into one unread list, and each wait goes through `next`, which removes the first match and
 * leaves the rest for later callers. `connect` has to finish before a proof is made, because the
 * proof depends on the nonce taken from the `welcome` frame.
 */
import { createHash, createHmac } from 'node:crypto';
import { once } from 'node:events';
import { type ClientOptions, WebSocket } from 'ws';

// Written from docs/control-link.md alone. It must share no code with the program.

export type Frame = Record<string, unknown>;

export class LinkClient {
  readonly closed: Promise<number>;
  nonce = '';

  private readonly unread: Frame[] = [];
  private lastId = 0;

  private constructor(readonly socket: WebSocket) {
    socket.on('message', (data) => this.unread.push(JSON.parse(data.toString())));
    this.closed = new Promise((resolve) => socket.on('close', resolve));
  }

  /** Connects and says hello. Rejects when the upgrade is refused. */
  static async connect(port: number, options?: ClientOptions): Promise<LinkClient> {
    const client = new LinkClient(new WebSocket(`ws://127.0.0.1:${port}`, options));

    client.nonce = String((await client.next('welcome')).nonce);
    client.send({ type: 'hello', client: { name: 'Booth deck', kind: 'streamdeck' } });
    return client;
  }

  send(frame: Frame): void {
    this.socket.send(JSON.stringify({ v: 1, ...frame }));
  }

  /** Takes the oldest unread frame of this type that passes the test. */
  async next(type: string, test: (frame: Frame) => boolean = () => true): Promise<Frame> {
    for (;;) {
      const index = this.unread.findIndex((frame) => frame.type === type && test(frame));
      const [frame] = index < 0 ? [] : this.unread.splice(index, 1);
      if (frame) return frame;

      // The constructor's listener was added first, so the new frame is already in `unread` when
      // this wait resumes. `once` also rejects on a socket error, which is how a refused
      // connection reaches the caller.
      await once(this.socket, 'message');
    }
  }

  async pair(code: string) {
    this.send({ type: 'pair', code });

    const { clientId, token } = await this.next('paired');
    return { clientId: String(clientId), token: String(token) };
  }

  proofOf(token: string): string {
    // The HMAC key is the hash of the token's bytes, not the token itself. Token and nonce are
    // both decoded from hex first.
    const key = createHash('sha256').update(Buffer.from(token, 'hex')).digest();
    return createHmac('sha256', key).update(Buffer.from(this.nonce, 'hex')).digest('hex');
  }

  whenReady(ready = true): Promise<Frame> {
    return this.next('state', (state) => state.ready === ready);
  }

  forgetUnread(): void {
    this.unread.length = 0;
  }

  async run(action: Frame): Promise<unknown> {
    // The id ties a result to its command, so results of other commands stay unread.
    const id = ++this.lastId;

    this.send({ type: 'command', id, action });
    return (await this.next('result', (frame) => frame.id === id)).result;
  }
}
