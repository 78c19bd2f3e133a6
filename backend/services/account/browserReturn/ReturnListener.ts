/*
 * Runs a short-lived HTTP server on the loopback address and waits for the browser to come back
 * from a sign-in. `start` opens the port and reports its address; requests then go through
 * `judgeReturn` until one is accepted. That request gets its page first, and once its response has
 * closed, the port is closed and the result handed to `onReturn`. If the time runs out or `close`
 * is called before that, `onReturn` is not called.
 */
import { once } from 'node:events';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { BrowserReturn, ReturnListenerStart } from '@shared/bridge/account';
import { errorFields, errorMessage } from '@shared/utils/errorName';
import { createServer } from '@shell/common/nodeHttp';
import { createLogger } from '../../../utils/logger';
import { judgeReturn, returnAddress } from './judgeReturn';
import { BACK_TO_APP_PAGE, REFUSED_PAGE, renderReturnPage, SIGNED_IN_PAGE } from './returnPages';

/** The page waits ten minutes for the browser. */
const MAX_LIFETIME_MS = 11 * 60_000;
const IDLE_CONNECTION_MS = 10_000;
const REFUSAL_LOG_WINDOW_MS = 60_000;

const log = createLogger('BrowserReturn');

interface ReturnListenerOptions {
  expectedState: string;
  /** Called once, when the port is closed again. */
  onReturn(result: BrowserReturn): void;
}

/** A port on this computer, open for one sign-in, to which the browser brings back the one-time code. */
export class ReturnListener {
  readonly #server: Server;
  #lifetime: NodeJS.Timeout | undefined;
  /**
   * Moves forward only: an accepted request makes it 'answering', and `close` makes it 'closed'
   * from any state. A listener therefore serves a single sign-in.
   */
  #state: 'open' | 'answering' | 'closed' = 'open';

  constructor(private readonly options: ReturnListenerOptions) {
    this.#server = createServer((request, response) => this.#serve(request, response));
    this.#server.on('connection', (socket) => socket.setTimeout(IDLE_CONNECTION_MS, () => socket.destroy()));
  }

  async start(): Promise<ReturnListenerStart> {
    try {
      // Port 0 lets the system choose a free port, which is why the address is read back below.
      this.#server.listen({ host: '127.0.0.1', port: 0, exclusive: true });
      // `once` rejects if the server emits 'error' first, so a failed bind lands in the `catch`.
      // The lasting error handler is added afterwards, since an 'error' event without a listener
      // would be thrown.
      await once(this.#server, 'listening');
    } catch (error) {
      log.warn('Loopback listener failed to start', errorFields(error));
      return { ok: false, error: errorMessage(error) };
    }
    this.#server.on('error', (error) => log.warn('Loopback listener error', errorFields(error)));

    const address = this.#server.address();
    // `close` may have been called while the port was being opened.
    if (this.#state === 'closed' || !address || typeof address === 'string') {
      this.close();
      return { ok: false, error: 'no-address' };
    }

    this.#lifetime = setTimeout(() => {
      log.warn('Loopback listener expired before a callback arrived');
      this.close();
    }, MAX_LIFETIME_MS).unref();

    log.info('Loopback listener started', { port: address.port });
    return { ok: true, port: address.port, redirectUri: returnAddress(address.port) };
  }

  close(): void {
    // Set before the connections are cut: cutting one that is being answered fires its 'close'
    // handler, which must find this state and do nothing.
    this.#state = 'closed';
    clearTimeout(this.#lifetime);
    this.#server.close();
    // A connection kept open by the browser would hold the port.
    this.#server.closeAllConnections();
  }

  #serve(request: IncomingMessage, response: ServerResponse): void {
    if (this.#state !== 'open') {
      respond(response, 400, REFUSED_PAGE);
      return;
    }

    const judgement = judgeReturn(request, this.options.expectedState);
    // A refusal leaves the state 'open', so a stray request, such as one for `/favicon.ico`, does
    // not use up the sign-in.
    if ('refused' in judgement) {
      const { refused: reason, status, headers } = judgement;
      log.throttle(`refused-${reason}`, REFUSAL_LOG_WINDOW_MS, 'warn', 'Loopback callback rejected', {
        reason,
      });
      respond(response, status, REFUSED_PAGE, headers);
      return;
    }

    // Before the first byte of the answer: of two requests that arrive together, one is accepted.
    this.#state = 'answering';
    const { accepted } = judgement;

    // Also when the browser hangs up before it has read the page.
    response.once('close', () => {
      if (this.#state === 'closed') return;

      this.close();
      log.info('Loopback callback accepted');
      this.options.onReturn(accepted);
    });
    // A return that carries an error instead of a code is accepted too, but gets the page that
    // does not claim success.
    respond(response, 200, 'code' in accepted ? SIGNED_IN_PAGE : BACK_TO_APP_PAGE);
  }
}

function respond(
  response: ServerResponse,
  status: number,
  page: typeof REFUSED_PAGE,
  headers?: Record<string, string>,
): void {
  // Made into bytes first, because `Content-Length` counts bytes, not characters.
  const body = Buffer.from(renderReturnPage(page));

  response.writeHead(status, {
    'Content-Type': 'text/html; charset=utf-8',
    'Cache-Control': 'no-store',
    'Referrer-Policy': 'no-referrer',
    Connection: 'close',
    'Content-Length': body.length,
    ...headers,
  });
  response.end(body);
}
