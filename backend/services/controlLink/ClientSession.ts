/*
 * Serves one WebSocket peer of the control link as a small state machine. The constructor sends a
 * welcome with a nonce; after that each text frame passes through a promise queue to the parser
 * and on to the handler that the current phase allows: hello, then pair or auth, then commands.
 * The gatekeeper decides who is admitted, and the bridge runs the commands and supplies the state.
 * The host is told when a session authenticates and when its socket closes. Whatever ends a
 * session moves it to the closed phase, after which queued frames are ignored and no second close
 * is sent.
 */
import { encodeServerFrame, type FrameRejection, parseClientFrame } from '@shared/controlLink/codec';
import {
  APP_NAME,
  type AuthFailure,
  type ByeReason,
  type ClientFrame,
  type CommandId,
  type ControlAction,
  type ControlClient,
  type ServerFrame,
  type StateFrame,
  PROTOCOL_VERSION as v,
  WELCOME_FEATURES,
} from '@shared/controlLink/protocol';
import { errorFields } from '@shared/utils/errorName';
import type { WebSocket } from 'ws';
import type { Gatekeeper } from './Gatekeeper';
import { logThrottled, noteRefusal } from './log';
import { isLoopbackIPv4 } from './networkAddress';
import { newSecret } from './proof';
import type { RendererBridge } from './RendererBridge';

const AUTH_TIMEOUT_MS = 10_000;
/**
 * Four wrong codes are answered with badCode and the connection stays open; the fifth ends it.
 */
const MAX_WRONG_CODES_PER_CONNECTION = 5;
const MAX_PENDING_COMMANDS = 16;

const CLOSE_NORMAL = 1000;
const CLOSE_UNSUPPORTED_DATA = 1003;
const CLOSE_POLICY = 1008;
const CLOSE_INTERNAL = 1011;

export interface SessionHost {
  appVersion: string;
  gatekeeper: Gatekeeper;
  bridge: RendererBridge;
  sessionAuthenticated(session: ClientSession, clientId: string): void;
  sessionClosed(session: ClientSession): void;
}

/** One controller's connection, from the welcome to the close. */
export class ClientSession {
  readonly isLocal: boolean;
  client: ControlClient | null = null;
  /** Set once the connection has authenticated, and kept after it closes. */
  clientId: string | null = null;

  private readonly nonce = newSecret();
  /**
   * The ten seconds run from the connection, not from the last frame: hello leaves the timer
   * running, and only enter() clears it.
   */
  private readonly authTimer = setTimeout(() => this.close(CLOSE_POLICY), AUTH_TIMEOUT_MS);
  /**
   * Moves only forward. The step to handshake is assigned directly, because enter() would also
   * stop the timer that still has to catch a peer that says hello and then nothing.
   */
  private phase: 'awaitingHello' | 'handshake' | 'authenticated' | 'closed' = 'awaitingHello';
  private alive = true;
  private wrongCodes = 0;
  private pendingCommands = 0;
  /** Frames are taken up in order, though letting a client in waits for the system's vault. */
  private work = Promise.resolve();

  constructor(
    private readonly socket: WebSocket,
    readonly remoteAddress: string,
    private readonly host: SessionHost,
  ) {
    this.isLocal = isLoopbackIPv4(remoteAddress);

    socket.on('message', (data, isBinary) => {
      // A failure is caught inside the queue, so the chain stays resolved; a rejected one would
      // skip every later frame.
      this.work = this.work
        .then(() => this.onMessage(isBinary ? null : data.toString()))
        .catch((error) => {
          logThrottled('error', 'Control link could not answer a frame', errorFields(error));
          this.close(CLOSE_INTERNAL);
        });
    });
    socket.on('error', () => noteRefusal('socketError'));
    socket.on('pong', () => {
      this.alive = true;
    });
    socket.on('close', () => {
      this.enter('closed');
      host.sessionClosed(this);
    });

    this.send({
      v,
      type: 'welcome',
      app: { name: APP_NAME, version: host.appVersion },
      protocol: { min: v, max: v },
      nonce: this.nonce,
      paired: false,
      features: WELCOME_FEATURES,
    });
  }

  get authenticated(): boolean {
    return this.phase === 'authenticated';
  }

  sendState(state: StateFrame): void {
    if (this.authenticated) this.send(state);
  }

  sayBye(reason: ByeReason): void {
    this.send({ v, type: 'bye', reason });
    this.close(CLOSE_NORMAL);
  }

  /** Drops a peer that has not answered the previous ping. */
  ping(): void {
    // The host calls this every 30 seconds, so a peer that has not answered the ping at 30 is
    // dropped at 60. Terminating skips the close handshake, which a dead peer would never finish.
    if (!this.alive) {
      this.enter('closed');
      this.socket.terminate();
      return;
    }

    this.alive = false;
    if (this.socket.readyState === this.socket.OPEN) this.socket.ping();
  }

  private async onMessage(text: string | null): Promise<void> {
    if (this.phase === 'closed') return;

    if (text === null) {
      noteRefusal('binary');
      this.close(CLOSE_UNSUPPORTED_DATA);
      return;
    }

    const parsed = parseClientFrame(text);
    if (parsed.ok) await this.onFrame(parsed.frame);
    else this.onRejected(parsed);
  }

  private async onFrame(frame: ClientFrame): Promise<void> {
    const { phase, client } = this;

    if (frame.type === 'hello' && phase === 'awaitingHello') {
      this.client = frame.client;
      this.phase = 'handshake';
    } else if (frame.type === 'pair' && phase === 'handshake' && client) {
      await this.pair(frame.code, client);
    } else if (frame.type === 'auth' && phase === 'handshake') {
      await this.verify(frame.clientId, frame.proof);
    } else if (frame.type === 'command' && phase === 'authenticated') {
      // Not awaited: a slow command would otherwise hold up the queue, and at most one could ever
      // be pending. Results may therefore go out in another order than the commands came in, and
      // the id matches them up.
      void this.runCommand(frame.id, frame.action);
    } else {
      this.refuse('outOfOrder');
    }
  }

  private onRejected(rejection: FrameRejection): void {
    if (rejection.reason === 'unsupportedVersion') {
      // A frame newer than this build means the app must be updated; otherwise the client must.
      this.send({ v, type: 'bye', reason: 'updateNeeded', side: rejection.isNewer ? 'app' : 'client' });
      this.close(CLOSE_POLICY);
    } else if (rejection.reason === 'unknownAction' && this.authenticated) {
      this.send({ v, type: 'result', id: rejection.commandId, result: { kind: 'unknownAction' } });
    } else {
      this.refuse(rejection.reason);
    }
  }

  private async pair(code: string, client: ControlClient): Promise<void> {
    const outcome = await this.host.gatekeeper.pair(code, client, this.isLocal);

    switch (outcome.kind) {
      case 'paired':
        this.send({ v, type: 'paired', clientId: outcome.clientId, token: outcome.token });
        this.admit(outcome.clientId);
        break;
      case 'wrong':
        if (++this.wrongCodes >= MAX_WRONG_CODES_PER_CONNECTION) this.fail('tooManyTries');
        else this.send({ v, type: 'authFailed', reason: 'badCode' });
        break;
      case 'locked':
        this.fail('tooManyTries');
        break;
      case 'deviceLimit':
        this.fail('deviceLimit');
        break;
      case 'closed':
        this.fail('pairingClosed', 'pairingClosed');
        break;
      case 'unavailable':
        this.close(CLOSE_INTERNAL);
    }
  }

  /** Either outcome ends the handshake, so a nonce is never tried twice. */
  private async verify(clientId: string, proof: string): Promise<void> {
    const verdict = await this.host.gatekeeper.verify(clientId, proof, this.nonce);

    if (verdict === 'ok') {
      this.send({ v, type: 'authOk' });
      this.admit(clientId);
    } else {
      this.fail(verdict === 'unknown' ? 'removed' : 'badProof');
    }
  }

  private admit(clientId: string): void {
    // The socket may have closed while the vault was working; entering authenticated now would
    // revive a dead session in the host's status.
    if (this.phase === 'closed') return;

    // Both are set before the host is told, because the host pushes a status that finds connected
    // devices by phase and clientId.
    this.clientId = clientId;
    this.enter('authenticated');
    this.host.sessionAuthenticated(this, clientId);
    // sendState() passed over this session until now, so it is given the current state directly.
    this.send(this.host.bridge.currentState());
  }

  private async runCommand(id: CommandId, action: ControlAction): Promise<void> {
    // With 16 commands waiting, the 17th is answered notReady at once and is not passed to the
    // bridge.
    if (this.pendingCommands >= MAX_PENDING_COMMANDS) {
      this.send({ v, type: 'result', id, result: { kind: 'notReady' } });
      return;
    }

    this.pendingCommands++;
    const result = await this.host.bridge.runCommand(action);
    this.pendingCommands--;
    this.send({ v, type: 'result', id, result });
  }

  /** An authenticated controller stays: closing it would only start a loop of reconnections. */
  private refuse(reason: string): void {
    noteRefusal(reason);
    if (!this.authenticated) this.close(CLOSE_POLICY);
  }

  private fail(reason: AuthFailure, closeText?: string): void {
    noteRefusal(reason);
    this.send({ v, type: 'authFailed', reason });
    this.close(CLOSE_POLICY, closeText);
  }

  private send(frame: ServerFrame): void {
    if (this.socket.readyState !== this.socket.OPEN) return;

    try {
      this.socket.send(encodeServerFrame(frame));
    } catch (error) {
      logThrottled('warn', 'Control link could not send a frame', {
        type: frame.type,
        ...errorFields(error),
      });
    }
  }

  private close(code: number, text?: string): void {
    if (this.phase === 'closed') return;

    // The phase changes before the socket starts to close, so frames already queued are dropped by
    // onMessage().
    this.enter('closed');
    this.socket.close(code, text);
  }

  private enter(phase: 'authenticated' | 'closed'): void {
    this.phase = phase;
    clearTimeout(this.authTimer);
  }
}
