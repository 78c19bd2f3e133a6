import { type IncomingMessage, type ServerResponse, STATUS_CODES } from 'node:http';
import type { Duplex } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { WebSocketServer } from 'ws';
import { type Answer, Refusal, send } from './answers';
import type { CloudLine } from './CloudLine';
import { CloudRequest } from './CloudRequest';
import { Faults } from './Faults';
import type { ServiceFrame } from './ServiceFrame';

interface ReceivedRequest {
  line: CloudLine;
  method: string;
  /** With its query. */
  path: string;
  headers: IncomingMessage['headers'];
  /** Empty where it is as long as only a file can be. */
  body: string;
  /** Missing while the answer is still open, and for good when the connection was cut before its end. */
  status?: number;
}

/** The close code of a WebSocket that is refused. */
const POLICY_VIOLATION = 1008;
const MAX_LOGGED_BYTES = 4 * 1024 ** 2;

/** Pages have another origin than the cloud. */
function allowPages({ headers }: IncomingMessage, response: ServerResponse): void {
  response.setHeader('Access-Control-Allow-Origin', headers.origin ?? '*');
  response.setHeader('Access-Control-Allow-Credentials', 'true');
  response.setHeader('Access-Control-Allow-Methods', 'GET, HEAD, POST, PUT, PATCH, DELETE');
  response.setHeader('Access-Control-Allow-Headers', headers['access-control-request-headers'] ?? '*');
  response.setHeader('Access-Control-Expose-Headers', 'ETag, Retry-After');
}

/** Brings each request to its service, by way of whatever fault is planned for it. */
export class FrontDoor {
  readonly faults = new Faults();
  /** Everything asked so far but a browser's preflights, WebSockets included. */
  readonly requests: ReceivedRequest[] = [];
  /** What went wrong in the services themselves. */
  readonly errors: unknown[] = [];
  readonly #frame: ServiceFrame;
  readonly #sockets = new WebSocketServer({ noServer: true });

  constructor(frame: ServiceFrame) {
    this.#frame = frame;
  }

  async answer(line: CloudLine, incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method = 'GET', url = '/', socket } = incoming;
    const [path = '/'] = url.split('?');
    allowPages(incoming, response);

    const answerWhileAway = this.#frame.findAnswerWhileAway(path);
    if (line.isCut) {
      if (answerWhileAway) send(response, answerWhileAway);
      else socket.destroy();
      return;
    }
    if (answerWhileAway) {
      const leave = () => send(response, answerWhileAway);
      line.once('cut', leave);
      response.once('close', () => line.off('cut', leave));
    }
    if (method === 'OPTIONS') return send(response, {});

    // A program that is killed in the middle of an upload sends no end.
    const bytes = await buffer(incoming).catch(() => null);
    if (!bytes) return;

    const received: ReceivedRequest = {
      line,
      method,
      path: url,
      headers: incoming.headers,
      body: bytes.length > MAX_LOGGED_BYTES ? '' : bytes.toString(),
    };
    this.requests.push(received);
    const noteStatus = () => {
      received.status = response.statusCode;
    };
    response.once('finish', noteStatus);

    const { delayMs = 0, until, instead, tookEffect } = this.faults.take(method, path);
    if (delayMs) await sleep(delayMs);
    await until;
    const answer = instead && !tookEffect ? {} : await this.#serve(method, path, incoming, bytes);

    if (instead === 'hang-up') socket.destroy();
    else if (instead !== 'silence' && !response.headersSent) send(response, instead ?? answer);

    // "finish" can come after the caller has the whole answer, and looks here.
    if (response.writableEnded) noteStatus();
  }

  upgrade(line: CloudLine, incoming: IncomingMessage, socket: Duplex, head: Buffer): void {
    const { url = '/' } = incoming;
    const [path = '/', query] = url.split('?');
    if (line.isCut) return void socket.destroy();

    // Where a WebSocket cannot send headers, its address carries the token.
    const token = new URLSearchParams(query).get('token');
    if (token) incoming.headers.authorization ??= `Bearer ${token}`;

    this.requests.push({ line, method: 'GET', path: url, headers: incoming.headers, body: '' });
    const { instead } = this.faults.take('GET', path);
    const found = this.#frame.findSocket(path);
    if (instead === 'silence') return;
    if (instead === 'hang-up') return void socket.destroy();
    if (instead || !found) {
      const status = instead?.status ?? 404;
      return void socket.end(`HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\nConnection: close\r\n\r\n`);
    }

    this.#sockets.handleUpgrade(incoming, socket, head, (connection) => {
      const request = new CloudRequest(this.#frame.state, incoming, found.params, head);
      connection.on('error', (error) => this.errors.push(error));
      try {
        found.handle(connection, request);
      } catch (error) {
        if (!(error instanceof Refusal)) this.errors.push(error);
        connection.close(POLICY_VIOLATION, String(error));
      }
    });
  }

  async #serve(method: string, path: string, incoming: IncomingMessage, bytes: Buffer): Promise<Answer> {
    const found = this.#frame.findRoute(method, path);
    try {
      if (!found) throw new Refusal(404, 'NO_SUCH_ROUTE');
      return (await found.handle(new CloudRequest(this.#frame.state, incoming, found.params, bytes))) ?? {};
    } catch (error) {
      if (error instanceof Refusal) return error.answer;
      this.errors.push(error);
      return new Refusal(500, 'STAND_IN_FAILED').answer;
    }
  }
}
