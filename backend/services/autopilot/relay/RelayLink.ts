import { openSocket } from '@backend/services/cloud/apiClient';
import type { Logger } from '@backend/utils/logger';
import type { ClientFrame } from '@cloud/autopilot/clientFrames';
import { errorFields } from '@shared/utils/errorName';
import type { ShellSocket } from '@shell/schemes';
import { hasExhaustedReconnects, reconnectDelayMs } from './reconnectDecision';

const CONNECT_TIMEOUT_MS = 15_000;
const KEEPALIVE_MS = 10_000;
/** The relay sends something at least every ten seconds. */
const SILENCE_LIMIT_MS = 15_000;
/** A connection that ends sooner counts as one more failed attempt. */
const STEADY_MS = 10_000;
const RECONNECT_LOG_WINDOW_MS = 60_000;
/** No frame of the relay comes near it. */
const MAX_FRAME_LENGTH = 4 * 1024 ** 2;
const OPEN = 1;
const NORMAL_CLOSURE = 1000;

/** What to do about a connection that ended, or never came about. */
export type AfterLoss = 'retry' | 'stay-closed';

export interface LinkOwner {
  /** The address, with a token that is fresh. A failure counts as a loss. */
  getAddress(): Promise<string>;
  opened(): void;
  received(frame: string): void;
  keepaliveFrame(): ClientFrame;
  /** `code` is that of a socket that closed. */
  lost(error: Error, code?: number): AfterLoss;
  retrying(): void;
  /** No attempt is left. */
  gaveUp(): void;
}

/**
 * One socket to the relay that is kept open: it is replaced when it drops or falls silent. Whatever a replaced socket
 * still reports changes nothing.
 */
export class RelayLink {
  private socket: ShellSocket | null = null;
  /** Rises whenever what is under way is given up. */
  private run = 0;
  private attempt = 0;
  private lastFrameAt = 0;
  private limit?: NodeJS.Timeout;
  private steady?: NodeJS.Timeout;
  private keepalive?: NodeJS.Timeout;
  private retry?: NodeJS.Timeout;

  constructor(
    private readonly owner: LinkOwner,
    private readonly log: Logger,
  ) {}

  get isOpen(): boolean {
    return this.socket?.readyState === OPEN;
  }

  /** Whether the relay has been heard lately. */
  get isFresh(): boolean {
    return Date.now() - this.lastFrameAt < SILENCE_LIMIT_MS;
  }

  start(): void {
    this.stop();
    this.attempt = 0;
    void this.connect();
  }

  /** Nothing is reported afterwards. */
  stop(): void {
    this.run += 1;
    this.letGo(NORMAL_CLOSURE);
    clearTimeout(this.retry);
    this.retry = undefined;
  }

  /** Answers whether the frame went out. It is not kept for later. */
  send(frame: ClientFrame): boolean {
    return this.write(JSON.stringify(frame));
  }

  sendBinary(bytes: Uint8Array<ArrayBuffer>): boolean {
    return this.write(bytes);
  }

  private write(data: string | Uint8Array<ArrayBuffer>): boolean {
    if (!this.socket || !this.isOpen) return false;
    this.socket.send(data);
    return true;
  }

  private async connect(): Promise<void> {
    const { run } = this;
    try {
      const address = await this.owner.getAddress();
      if (run !== this.run) return;

      const socket = await openSocket(address);
      this.listenTo(socket);
      if (run !== this.run) return socket.close();
      this.socket = socket;
      this.limit = setTimeout(() => this.abandon('Connect timeout'), CONNECT_TIMEOUT_MS);
    } catch (error) {
      if (run === this.run) this.lose(error instanceof Error ? error : new Error(String(error)));
    }
  }

  private listenTo(socket: ShellSocket): void {
    const isInUse = () => socket === this.socket;

    socket.addEventListener('open', () => isInUse() && this.begin());
    socket.addEventListener('message', ({ data }) => isInUse() && this.receive(String(data)));
    socket.addEventListener('error', ({ error }) => {
      // Its message can hold the address, and with it the token. The close that follows decides what happens.
      if (isInUse()) this.log.warn('The connection to the relay failed', errorFields(error));
    });
    socket.addEventListener('close', ({ code }) => {
      if (!isInUse()) return;
      this.letGo();
      this.lose(new Error('Connection closed before session established'), code);
    });
  }

  private begin(): void {
    this.steady = setTimeout(() => {
      this.attempt = 0;
    }, STEADY_MS);
    this.noteFrame();
    this.keepalive = setInterval(() => this.send(this.owner.keepaliveFrame()), KEEPALIVE_MS);
    this.owner.opened();
  }

  private receive(frame: string): void {
    if (frame.length > MAX_FRAME_LENGTH) {
      this.abandon('The relay sent too much at once');
    } else {
      this.noteFrame();
      this.owner.received(frame);
    }
  }

  private noteFrame(): void {
    this.lastFrameAt = Date.now();
    clearTimeout(this.limit);
    this.limit = setTimeout(() => this.abandon('The relay has fallen silent'), SILENCE_LIMIT_MS);
  }

  private abandon(reason: string): void {
    this.log.warn(reason);
    this.letGo();
    this.lose(new Error('Connection closed before session established'));
  }

  private letGo(code?: number): void {
    clearTimeout(this.limit);
    clearTimeout(this.steady);
    clearInterval(this.keepalive);
    const { socket } = this;
    this.socket = null;
    socket?.close(code);
  }

  private lose(error: Error, code?: number): void {
    const { run } = this;
    const next = this.owner.lost(error, code);
    // The owner may have stopped or restarted the link.
    if (run !== this.run || next === 'stay-closed') return;

    if (hasExhaustedReconnects(this.attempt)) {
      this.log.error('Gave up on the relay', { attempts: this.attempt });
      this.owner.gaveUp();
      return;
    }

    const delayMs = reconnectDelayMs(this.attempt);
    this.attempt += 1;
    this.log.throttle('reconnect', RECONNECT_LOG_WINDOW_MS, 'info', 'Scheduling reconnect', {
      attempt: this.attempt,
      delayMs: Math.round(delayMs),
    });
    this.retry = setTimeout(() => void this.connect(), delayMs);
    this.owner.retrying();
  }
}
