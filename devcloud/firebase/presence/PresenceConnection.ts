/*
 * Speaks the presence protocol over one WebSocket. Each request is parsed, carried out on the
 * presence tree that connections share, and answered under its own number `r`. Writes reach
 * listeners by way of the tree's `change` event, which this connection turns into frames for the
 * paths it listens at. Values left for the end wait in `#lastWill` until the socket closes.
 */
import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import type { CloudState } from '../../state/CloudState';
import type { PresenceValue } from '../../state/PresenceTree';
import { type PresenceRequest, presenceFrame } from './presenceFrames';
import { presenceHash } from './presenceHash';
import { claimsOf, mayRead, mayWrite, type PresenceClaims } from './presenceRules';

const PROTOCOL_VERSION = '5';
const KEEP_ALIVE = '0';

type Outcome = 'ok' | 'permission_denied' | 'expired_token' | 'datastale';

/**
 * The added slashes keep `a/bc` from counting as below `a/b`, while a path still counts as below
 * itself.
 */
const isBelow = (path: string, ancestor: string) => `${path}/`.startsWith(`${ancestor}/`);

/** `{'.sv': 'timestamp'}` asks for the server's time. */
function withServerTime(value: PresenceValue, now: number): PresenceValue {
  if (typeof value !== 'object' || value === null) return value;
  if (value['.sv'] === 'timestamp') return now;
  return Object.fromEntries(Object.entries(value).map(([key, child]) => [key, withServerTime(child, now)]));
}

/** One device's connection to the presence tree. */
export class PresenceConnection {
  readonly #state: CloudState;
  readonly #socket: WebSocket;
  readonly #listening = new Set<string>();
  readonly #lastWill = new Map<string, PresenceValue>();
  #claims: PresenceClaims | null = null;

  constructor(state: CloudState, socket: WebSocket, host: string) {
    this.#state = state;
    this.#socket = socket;
    state.presence.on('change', this.#onChange);
    socket.on('message', (data) => {
      try {
        this.#receive(data.toString());
      } catch (error) {
        // An `error` event that nobody listens for would throw here. `FrontDoor` adds its listener
        // before it hands the socket over.
        socket.emit('error', error);
        socket.terminate();
      }
    });
    socket.on('close', () => this.#end());

    const hello = { ts: state.now(), v: PROTOCOL_VERSION, h: host, s: randomUUID() };
    this.#send({ t: 'c', d: { t: 'h', d: hello } });
  }

  #receive(text: string): void {
    // As JSON this would be the number 0, which is no frame, and the failed parse would end the
    // connection.
    if (text === KEEP_ALIVE) return;

    const frame = presenceFrame.parse(JSON.parse(text));
    if (frame.t === 'c') {
      this.#send({ t: 'c', d: { t: 'o', d: {} } });
      return;
    }

    const outcome = this.#carryOut(frame.d);
    this.#send({ t: 'd', d: { r: frame.d.r, b: { s: outcome, d: outcome === 'ok' ? {} : outcome } } });
  }

  #carryOut(request: PresenceRequest): Outcome {
    const { accounts } = this.#state;

    switch (request.a) {
      case 's':
        return 'ok';
      case 'auth':
        this.#claims = accounts.verify('id', request.b.cred) ? claimsOf(request.b.cred) : null;
        return this.#claims ? 'ok' : 'expired_token';
      case 'unauth':
        this.#claims = null;
        return 'ok';
      case 'q':
        if (!mayRead(this.#claims, request.b.p)) return 'permission_denied';
        this.#listening.add(request.b.p);
        // The current value goes out before the `ok`, which `#receive` sends once this returns.
        this.#tell(request.b.p);
        return 'ok';
      case 'n':
        this.#listening.delete(request.b.p);
        return 'ok';
      case 'p':
        // The hash check and the write run without an `await` between them, so no other request
        // can slip in. An empty `h` expects nothing at the path.
        if (request.b.h !== undefined && request.b.h !== presenceHash(this.#state.presence.get(request.b.p)))
          return 'datastale';
        return this.#write(request.b.p, request.b.d);
      case 'm':
        // Merges one level deep: `{a: 1, b: 2}` with `{b: 3}` gives `{a: 1, b: 3}`. The write
        // rules then judge the whole merged record.
        return this.#write(request.b.p, this.#merged(request.b.p, request.b.d));
      case 'o':
        // Asked now, as `#end` puts the value without asking. A later request for the same path
        // replaces this one.
        if (!mayWrite(this.#claims, this.#state.presence, request.b.p, request.b.d))
          return 'permission_denied';
        this.#lastWill.set(request.b.p, request.b.d);
        return 'ok';
      case 'oc':
        this.#lastWill.delete(request.b.p);
        return 'ok';
    }
  }

  #merged(path: string, fields: Record<string, PresenceValue>): PresenceValue {
    const current = this.#state.presence.get(path);
    return { ...(typeof current === 'object' ? current : {}), ...fields };
  }

  #write(path: string, value: PresenceValue): Outcome {
    const { presence, now } = this.#state;
    if (!mayWrite(this.#claims, presence, path, value)) return 'permission_denied';

    presence.set(path, withServerTime(value, now()));
    return 'ok';
  }

  /**
   * An arrow in a field keeps `this` and stays one and the same function, which `off` needs to
   * find what `on` added.
   */
  #onChange = (changed: string): void => {
    for (const path of this.#listening)
      if (isBelow(changed, path) || isBelow(path, changed)) this.#tell(path);
  };

  #tell(path: string): void {
    this.#send({ t: 'd', d: { a: 'd', b: { p: path, d: this.#state.presence.get(path) } } });
  }

  #send(frame: unknown): void {
    this.#socket.send(JSON.stringify(frame));
  }

  #end(): void {
    const { presence, now } = this.#state;
    // Comes first, so that the writes below are not told to a socket that has closed. Their server
    // time is that of the close.
    presence.off('change', this.#onChange);
    for (const [path, value] of this.#lastWill) presence.set(path, withServerTime(value, now()));
  }
}
