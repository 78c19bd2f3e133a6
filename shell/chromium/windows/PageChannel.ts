/*
 * Carries messages between the main process and the page of one window. The page calls a binding,
 * and its message is decoded and either delivered or answered; pushes and replies go back through
 * a function that the page holds as a global. Encoded messages that are not text travel through
 * the parcel office, with a ticket in their place. The channel follows the top frame's current
 * document, and ignores calls from any other.
 */
import { readFileSync } from 'node:fs';
import type { Protocol } from 'devtools-protocol';
import type { PageTarget } from '../browser/Browser';
import { unawaited } from '../browser/DevToolsConnection';
import { decode, encode } from '../page/codec';
import {
  FILE_PATHS_CHANNEL,
  type HostMessage,
  isPageMessage,
  isTicket,
  type PageMessage,
  type PageSettings,
  PENDING_FILES_GLOBAL,
  RECEIVE_GLOBAL,
  SEND_BINDING,
} from '../page/wire';
import { BLANK_PAGE_PATH, PAGE_ORIGIN, SCHEME_GATEWAY_PATH } from '../server/addresses';
import type { ParcelOffice } from '../server/Parcels';

export interface PageReceiver {
  /**
   * The promise's value or error is sent back to the page, whereas `deliver` gets no answer.
   */
  request(channel: string, args: unknown[]): Promise<unknown>;
  deliver(channel: string, args: unknown[]): void;
}

interface BridgeScript extends Pick<PageSettings, 'bridgeData' | 'devTools'> {
  scriptPath: string;
}

/**
 * Wraps the script in a function, so that its declarations stay out of the page's global scope and
 * it finds its settings as `pageSettings`. These are embedded as JSON, so `bridgeData` must
 * survive that.
 */
function bridgeSource({ scriptPath, bridgeData, devTools }: BridgeScript): string {
  const settings: PageSettings = {
    platform: process.platform,
    bridgeData,
    schemeGateway: PAGE_ORIGIN + SCHEME_GATEWAY_PATH,
    traceFlags: Object.fromEntries(
      Object.entries(process.env).filter(([name]) => name.startsWith('KS_TRACE_')),
    ),
    devTools,
  };
  const script = readFileSync(scriptPath, 'utf8');
  // Leaves out inner frames, the blank page and documents that already have the bridge. The last
  // case arises where a pop-up's next document shares the global scope of its first, and a second
  // run would set everything up twice.
  const isWanted = `window === top && !globalThis.${RECEIVE_GLOBAL} && location.pathname !== '${BLANK_PAGE_PATH}'`;
  return `if (${isWanted}) ((pageSettings) => {\n${script}\n})(${JSON.stringify(settings)});`;
}

/**
 * Gives null for whatever cannot be decoded or is no page message, so that a malformed call is
 * ignored and does not throw in the session's listener.
 */
function parse(encoded: string | Uint8Array = ''): PageMessage | null {
  try {
    const message = decode(encoded);
    return isPageMessage(message) ? message : null;
  } catch {
    return null;
  }
}

/** The messaging of one window: it runs the bridge script in each new document, and hears only the top frame. */
export class PageChannel {
  readonly #target: PageTarget;
  readonly #receiver: PageReceiver;
  readonly #parcels: ParcelOffice;
  #document: Protocol.Runtime.ExecutionContextDescription | null = null;

  constructor(target: PageTarget, receiver: PageReceiver, parcels: ParcelOffice, bridge: BridgeScript) {
    this.#target = target;
    this.#receiver = receiver;
    this.#parcels = parcels;

    const { session } = target;
    // Registered before `Runtime.enable` is sent, because that command reports the contexts that
    // exist already.
    session.on('Runtime.executionContextCreated', ({ context }) => {
      // The top frame has the same id as its target. Its default context is the one where the
      // page's own scripts run, not an isolated world.
      if (context.auxData?.isDefault && context.auxData.frameId === target.id) this.#document = context;
    });
    session.on('Runtime.bindingCalled', (call) => this.#receive(call));

    const source = bridgeSource(bridge);
    unawaited(session.send('Runtime.enable'));
    unawaited(session.send('Runtime.addBinding', { name: SEND_BINDING }));
    // A pop-up keeps the global scope of the empty document it opens with, so that one gets the script too.
    unawaited(session.send('Page.addScriptToEvaluateOnNewDocument', { source, runImmediately: true }));
  }

  /** The page lives on for a moment when its window has closed, and would ask for what has ended with it. */
  close(): void {
    this.#document = null;
  }

  push(channel: string, args: unknown[]): void {
    // Without a current document the push is dropped, not kept for the next one.
    if (this.#document) this.#post(this.#document.uniqueId, { kind: 'push', channel, args });
  }

  #receive({ name, payload, executionContextId }: Protocol.Runtime.BindingCalledEvent): void {
    // After `close` there is no document, so the comparison fails for every call, as it does for
    // inner frames and replaced documents.
    if (name !== SEND_BINDING || executionContextId !== this.#document?.id) return;

    // The payload is either the encoded message itself or a ticket for one that the page has
    // deposited.
    const message = parse(isTicket(payload) ? this.#parcels.fromPages.claim(payload) : payload);
    if (!message) return;

    // A message without an `id` expects no reply.
    if (message.id === undefined) this.#receiver.deliver(message.channel, message.args);
    else void this.#answer(this.#document.uniqueId, message.id, message);
  }

  /** The answer goes to the document that asked: after a reload, the same `id` means another request. */
  async #answer(documentId: string, id: number, { channel, args }: PageMessage): Promise<void> {
    try {
      const value =
        channel === FILE_PATHS_CHANNEL
          ? await this.#pathsOfPendingFiles(Number(args[0]))
          : await this.#receiver.request(channel, args);
      // Inside the `try`, so that a value on which `encode` throws reaches the page as a failure
      // and does not leave its request open.
      this.#post(documentId, { kind: 'reply', id, value });
    } catch (error) {
      const message = `Error invoking remote method '${channel}': ${error}`;
      this.#post(documentId, { kind: 'failure', id, message });
    }
  }

  #post(uniqueContextId: string, message: HostMessage): void {
    const encoded = encode(message);
    const text = typeof encoded === 'string' ? encoded : this.#parcels.toPages.deposit(encoded);

    // Addressed by the unique id of the context: if that document is gone, the command fails and
    // its successor does not get the message.
    unawaited(
      this.#target.session.send('Runtime.callFunctionOn', {
        uniqueContextId,
        functionDeclaration: `(text) => globalThis.${RECEIVE_GLOBAL}?.(text)`,
        arguments: [{ value: text }],
      }),
    );
  }

  /**
   * The count comes from the page, so the loop also ends at the first entry that is no object: a
   * count of 3 with two files gives two paths. A count that is not a number gives none.
   */
  async #pathsOfPendingFiles(count: number): Promise<string[]> {
    const { session } = this.#target;
    const objectGroup = 'pending-files';
    const paths: string[] = [];

    for (let index = 0; index < count; index++) {
      const expression = `${PENDING_FILES_GLOBAL}[${index}]`;
      const { objectId } = (await session.send('Runtime.evaluate', { expression, objectGroup })).result;
      if (!objectId) break;
      paths.push((await session.send('DOM.getFileInfo', { objectId })).path);
    }

    // The handles would otherwise keep the files alive in the page.
    await session.send('Runtime.releaseObjectGroup', { objectGroup });
    return paths;
  }
}
