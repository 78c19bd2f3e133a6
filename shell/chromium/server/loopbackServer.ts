import { randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { pipeline } from 'node:stream/promises';
import { PAGE_HOST } from './addresses';

export const SECRET_COOKIE = 'orvane-launch';

export interface LoopbackServer {
  port: number;
  /** Made anew at each launch, and given only to our own browser. */
  secret: string;
}

export interface PageRequest {
  method: string;
  headers: Headers;
}

/** `target` is the request's path and query as they were sent. */
export type Route = (target: string, request: PageRequest, body: IncomingMessage) => Promise<Response>;

function carriesSecret({ headers }: IncomingMessage, secret: string): boolean {
  const expected = Buffer.from(`${SECRET_COOKIE}=${secret}`);
  const cookies = headers.cookie?.split('; ').map((cookie) => Buffer.from(cookie)) ?? [];
  const isOurs = (cookie: Buffer) => cookie.length === expected.length && timingSafeEqual(cookie, expected);
  return headers.host === PAGE_HOST && cookies.some(isOurs);
}

function headersOf(incoming: IncomingMessage): Headers {
  const headers = new Headers();
  for (const [name, value] of Object.entries(incoming.headers)) {
    if (typeof value === 'string' && name !== 'cookie') headers.set(name, value);
  }
  return headers;
}

async function answer(incoming: IncomingMessage, outgoing: ServerResponse, route: Route): Promise<void> {
  const request = { method: incoming.method ?? 'GET', headers: headersOf(incoming) };
  const response = await route(incoming.url ?? '/', request, incoming).catch(
    () => new Response('Internal Error', { status: 500 }),
  );

  outgoing.writeHead(response.status, Object.fromEntries(response.headers));
  if (response.body) await pipeline(response.body, outgoing);
  else outgoing.end();
}

export async function startLoopbackServer(route: Route): Promise<LoopbackServer> {
  const secret = randomBytes(32).toString('hex');

  const server = createServer({ keepAliveTimeout: 0 }, (incoming, outgoing) => {
    if (carriesSecret(incoming, secret)) answer(incoming, outgoing, route).catch(() => outgoing.destroy());
    else outgoing.writeHead(403).end('Forbidden');
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');

  const address = server.address();
  if (address === null || typeof address === 'string') throw new Error('The page server has no port');
  return { port: address.port, secret };
}
