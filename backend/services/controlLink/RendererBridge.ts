/*
 * Sends commands to the page under a fresh id and matches each answer to its command by that id,
 * while keeping the last state the page reported. Commands run only while that state is ready, and
 * a state is taken only after setAccepting(true), so that call has to come first. Losing the page
 * clears the state and settles the commands still waiting as notReady.
 */
import { randomUUID } from 'node:crypto';
import type { ControlLinkRequest } from '@shared/bridge/controlLink';
import { checkServerFrame, encodeServerFrame } from '@shared/controlLink/codec';
import {
  type ControlAction,
  type ControlResult,
  PROTOCOL_VERSION,
  STATE_NOT_READY,
  type StateFrame,
} from '@shared/controlLink/protocol';
import { errorFields } from '@shared/utils/errorName';
import { isRecord } from '@shared/utils/isRecord';
import { logThrottled } from './log';

const COMMAND_TIMEOUT_MS = 5000;
const NOT_READY: ControlResult = { kind: 'notReady' };

/**
 * Carries commands to the workspace's page, and its state back. It never queues: a button press that lands
 * ten seconds late is worse than none.
 */
export class RendererBridge {
  private readonly pending = new Map<string, (result: ControlResult) => void>();
  private latest: StateFrame | null = null;
  private accepting = false;

  constructor(
    private readonly sendToMainWindow: (request: ControlLinkRequest) => boolean,
    private readonly onState: (state: StateFrame) => void,
  ) {}

  setAccepting(accepting: boolean): void {
    this.accepting = accepting;
    // Unlike rendererGone, this does not call onState.
    if (!accepting) this.forgetPage();
  }

  currentState(): StateFrame {
    return this.latest ?? STATE_NOT_READY;
  }

  async runCommand(action: ControlAction): Promise<ControlResult> {
    if (!this.latest?.ready) return NOT_READY;

    const requestId = randomUUID();
    const { promise, resolve } = Promise.withResolvers<ControlResult>();
    const timer = setTimeout(resolve, COMMAND_TIMEOUT_MS, NOT_READY);
    // Registered before the send, so that an answer arriving during the send already finds its
    // resolver.
    this.pending.set(requestId, resolve);

    try {
      const isSent = this.sendToMainWindow({ requestId, action, deadline: Date.now() + COMMAND_TIMEOUT_MS });
      return isSent ? await promise : NOT_READY;
    } catch {
      return NOT_READY;
    } finally {
      clearTimeout(timer);
      this.pending.delete(requestId);
    }
  }

  acceptResult(payload: unknown): void {
    if (!isRecord(payload) || typeof payload.requestId !== 'string') return;

    const { requestId, result } = payload;
    const checked = checkServerFrame({ v: PROTOCOL_VERSION, type: 'result', id: requestId, result });
    // An answer that comes after the time-out finds no entry and is dropped. One that fails the
    // check leaves its command waiting for the time-out.
    if (checked.ok && checked.frame.type === 'result') this.pending.get(requestId)?.(checked.frame.result);
  }

  acceptState(payload: unknown): boolean {
    const checked = checkServerFrame(payload);
    if (!this.accepting || !checked.ok || checked.frame.type !== 'state') return false;

    try {
      // A trial run whose output is discarded: a state that cannot be encoded does not replace the
      // latest one.
      encodeServerFrame(checked.frame);
    } catch (error) {
      logThrottled('warn', 'Control link dropped a state it could not encode', errorFields(error));
      return false;
    }

    this.latest = checked.frame;
    this.onState(checked.frame);
    return true;
  }

  rendererGone(): void {
    const hadState = this.latest !== null;

    this.forgetPage();
    // Told only if there was a state to lose, so a second call in a row stays silent.
    if (hadState) this.onState(STATE_NOT_READY);
  }

  private forgetPage(): void {
    this.latest = null;
    // Entries are not deleted here; the finally block of runCommand does that once the promise has
    // settled.
    for (const settle of this.pending.values()) settle(NOT_READY);
  }
}
