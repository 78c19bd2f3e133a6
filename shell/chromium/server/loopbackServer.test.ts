/*
 * Checks that a streamed reply is stopped when the client drops the connection, both for a plain
 * body and for one that went through a web response. Otherwise an endless source would go on
 * producing for nobody.
 */
import { once } from 'node:events';
import { get } from 'node:http';
import { expect, it } from 'vitest';
import { replyOf, webResponseOf } from '../../common/webResponse';
import type { SchemeReply } from '../../schemes';
import { PAGE_HOST } from './addresses';
import { SECRET_COOKIE, startLoopbackServer } from './loopbackServer';

it.each([
  ['its own', (reply: SchemeReply) => reply],
  ["a web response's", (reply: SchemeReply) => replyOf(webResponseOf(reply))],
])('ends a body, %s, when the page lets go of it', async (_whose, wrap) => {
  let isEnded = false;
  async function* film() {
    try {
      while (true) yield new Uint8Array(64 * 1024);
    } finally {
      isEnded = true;
    }
  }
  const { port, secret } = await startLoopbackServer(async () => wrap({ status: 200, body: film() }));

  const headers = { host: PAGE_HOST, cookie: `${SECRET_COOKIE}=${secret}` };
  const request = get({ host: '127.0.0.1', port, headers });
  const [response] = await once(request, 'response');
  // The generator must have started by now, since one that never ran would skip its `finally`
  // block when closed.
  await once(response, 'readable');
  expect(isEnded).toBe(false);

  response.destroy();
  await expect.poll(() => isEnded).toBe(true);
});
