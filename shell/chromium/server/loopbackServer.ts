/*
 * Runs an HTTP server that only this machine can reach and that passes on requests with the
 * expected host and launch cookie; others get a 403. An accepted request goes to the route, whose
 * reply is then written as text, bytes or a stream. The caller needs both the returned port and
 * the secret to get an answer.
 */
import { randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { pipeline } from 'node:stream/promises';
import { createServer } from '../../common/nodeHttp';
import type { SchemeReply, SchemeRequest } from '../../schemes';
import { PAGE_HOST } from './addresses';

export const SECRET_COOKIE = 'orvane-launch';

export interface LoopbackServer {
  port: number;
  /** Made anew at each launch, and given only to our own browser. */
  secret: string;
}

export type PageRequest = Omit<SchemeRequest, 'url'>;

/** `target` is the request's path and query as they were sent. */
export type Route = (target: string, request: PageRequest, body: IncomingMessage) => Promise<SchemeReply>;

function carriesSecret({ headers }: IncomingMessage, secret: string): boolean {
  const expected = Buffer.from(`${SECRET_COOKIE}=${secret}`);
  const cookies = headers.cookie?.split('; ').map((cookie) => Buffer.from(cookie)) ?? [];
  // `timingSafeEqual` throws on buffers of unequal length, so the lengths are compared first.
  const isOurs = (cookie: Buffer) => cookie.length === expected.length && timingSafeEqual(cookie, expected);
  return headers.host === PAGE_HOST && cookies.some(isOurs);
}

/** Without the cookie, which holds our secret. */
function headersOf({ headers }: IncomingMessage): PageRequest['headers'] {
  return {
    get(name) {
      // Node stores header names in lower case. A header that it holds as an array reads as null.
      const value = name.toLowerCase() === 'cookie' ? null : headers[name.toLowerCase()];
      return typeof value === 'string' ? value : null;
    },
  };
}

async function answer(incoming: IncomingMessage, outgoing: ServerResponse, route: Route): Promise<void> {
  const request = { method: incoming.method ?? 'GET', headers: headersOf(incoming) };
  // A route that fails still gets a proper reply, as nothing has been sent yet. Once the head is
  // written, a failing body can only cut the connection.
  const { status, headers, body } = await route(incoming.url ?? '/', request, incoming).catch(
    (): SchemeReply => ({ status: 500, body: 'Internal Error' }),
  );

  outgoing.writeHead(status, headers);
  if (!body) outgoing.end();
  else if (typeof body === 'string' || body instanceof Uint8Array) outgoing.end(body);
  else await pipeline(body, outgoing);
}

export async function startLoopbackServer(route: Route): Promise<LoopbackServer> {
  const secret = randomBytes(32).toString('hex');

  const server = createServer({ keepAliveTimeout: 0 }, (incoming, outgoing) => {
    if (carriesSecret(incoming, secret)) answer(incoming, outgoing, route).catch(() => outgoing.destroy());
    else outgoing.writeHead(403).end('Forbidden');
  });
  // Port 0 lets the system pick a free one, which is known only after 'listening'.
  await once(server.listen(0, '127.0.0.1'), 'listening');

  const address = server.address();
  if (address === null || typeof address === 'string') throw new Error('The page server has no port');
  return { port: address.port, secret };
}
