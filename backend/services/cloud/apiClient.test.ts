/*
 * Runs the API client over HTTP against a local test cloud and checks what becomes of answers,
 * faults and tokens. A test usually plants a fault for a method and path, makes the call, and
 * compares the result or the number of requests the cloud recorded. Failures are expected as
 * results with `ok: false`, not as exceptions. The token and identity providers are shared by the
 * whole module, so they are reset after each test.
 */
import type { ServerResponse } from 'node:http';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { sleep } from '@shared/utils/sleep';
import { afterEach, expect, it, vi } from 'vitest';
import { z } from 'zod';
import { createApiClient, orvaneApi } from './apiClient';
import { setClientIdentityProvider } from './clientIdentity';
import { checkReply } from './httpResult';
import { setTokenProvider } from './tokenSource';

const ONCE = { retry: false } as const;
/**
 * Leaves the number of attempts at the client's own default, so that retries can be counted
 * without waiting.
 */
const NO_WAITS = { initialDelayMs: 0, maxDelayMs: 1 };

afterEach(() => {
  setTokenProvider(null);
  setClientIdentityProvider(null);
});

async function startWithClient() {
  const { cloud, line, signIn } = await startTestCloud();
  const getToken = vi.fn<(force: boolean) => Promise<string | null>>(async () => signIn());
  setTokenProvider(getToken);
  // The spare slashes have to be dropped when a path is joined on, or the request would not be for
  // `/x`.
  return { cloud, line, getToken, client: createApiClient(`${line.address}//`) };
}

// Only the named fields are compared. A 502 page stays an HTTP error, but an HTML 403 counts as a
// network fault worth retrying. `Retry-After: 5` gives 5000 ms, while a date gives none. Details
// come from `detail` or else from the body itself, and a list is not accepted.
it.each([
  [
    { json: { a: 1 }, headers: { ETag: '"7"' } },
    { ok: true, status: 200, data: { a: 1 } },
  ],
  [{ status: 204 }, { ok: true, data: undefined }],
  [
    { status: 200, bytes: '' },
    { ok: true, data: undefined },
  ],
  [
    { status: 200, bytes: '<h1>Sorry</h1>' },
    { ok: false, status: 200, error: { kind: 'parse' }, retryable: false },
  ],
  [
    { status: 502, bytes: '<h1>Sorry</h1>' },
    { ok: false, status: 502, error: { kind: 'http' }, retryable: true },
  ],
  [
    { status: 403, bytes: '<!doctype html><h1>Blocked</h1>' },
    { ok: false, error: { kind: 'network' }, retryable: true },
  ],
  [{ status: 304 }, { ok: false, status: 304, retryable: false }],
  [
    { status: 429, headers: { 'Retry-After': '5' }, json: { detail: { code: 'BUSY' } } },
    { error: { retryAfterMs: 5000, detail: { code: 'BUSY' } }, retryable: true },
  ],
  [
    { status: 409, headers: { 'Retry-After': 'Sat, 2 Jan 2027 10:00:00 GMT' }, json: { code: 'TAKEN' } },
    { error: { retryAfterMs: undefined, detail: { code: 'TAKEN' } }, retryable: false },
  ],
  [{ status: 400, json: ['TAKEN'] }, { error: { detail: undefined } }],
])('turns the answer %j into a result', async (instead, result) => {
  const { cloud, client } = await startWithClient();
  cloud.faults.add('GET /x', { instead });

  expect(await client.get('/x', ONCE)).toMatchObject(result);
});

it('refuses a reply of another shape than its caller needs', async () => {
  const { cloud, client } = await startWithClient();
  cloud.faults.add('GET /x', { instead: { json: { count: 'many' } } });
  const result = await client.get('/x');

  expect(checkReply(result, z.object({ count: z.string() }))).toMatchObject({ data: { count: 'many' } });
  expect(checkReply(result, z.object({ count: z.number() }))).toMatchObject({ error: { kind: 'parse' } });
});

it.each([
  ['never answers', 'timeout', { instead: 'silence' }],
  ['hangs up', 'network', { instead: 'hang-up' }],
  ['stops in mid-body', 'network', { instead: { write: cutShort } }],
  ['never ends its body', 'timeout', { instead: { write: trickle } }],
  ['sends more than we could ever want', 'parse', { instead: { write: flood } }],
] as const)('gives up on a server that %s', async (_name, kind, fault) => {
  const { cloud, client } = await startWithClient();
  cloud.faults.add('GET /x', fault);

  // The long limit for the other faults makes sure that it is not a timeout which ends them.
  const result = await client.get('/x', { ...ONCE, timeoutMs: kind === 'timeout' ? 200 : 20_000 });
  expect(result).toMatchObject({ ok: false, error: { kind }, retryable: kind !== 'parse' });
});

it('waits for a slow line for as long as it moves', async () => {
  const { cloud, client } = await startWithClient();
  // Five writes 150 ms apart take about 750 ms, longer than the limit of 500, yet no gap reaches
  // it. The parts are large because single characters, as `trickle` sends them, are not movement
  // enough.
  const part = `"${'a'.repeat(16_000)}"`;
  cloud.faults.add('GET /x', {
    instead: {
      async write(response) {
        for (const text of ['[', `${part},`, `${part},`, part, ']']) {
          response.write(text);
          await sleep(150);
        }
        response.end();
      },
    },
  });

  expect(await client.get('/x', { ...ONCE, timeoutMs: 500 })).toMatchObject({ ok: true });
});

function cutShort(response: ServerResponse): void {
  response.write('{"songs": [');
  // The delay lets the headers and the start of the JSON go out first, so the break comes within
  // the body.
  setTimeout(() => response.destroy(), 20);
}

function trickle(response: ServerResponse): void {
  const timer = setInterval(() => response.write(' '), 20);
  response.on('close', () => clearInterval(timer));
}

function flood(response: ServerResponse): void {
  const chunk = ' '.repeat(1024 ** 2);
  const pour = () => {
    // `write` returns false once the buffer is full, and 'drain' resumes the loop; it ends when
    // the connection is gone.
    while (!response.destroyed && response.write(chunk));
  };
  response.on('drain', pour);
  pour();
}

it('tries again only what may pass, reads three times and writes five times', async () => {
  const { cloud, client } = await startWithClient();
  const counted = async (call: Promise<unknown>) => {
    const before = cloud.requests.length;
    await call;
    return cloud.requests.length - before;
  };
  cloud.faults.add('GET /busy', { instead: { status: 503 } });
  cloud.faults.add('POST /busy', { instead: { status: 503 } });

  expect(await counted(client.get('/busy', { retry: NO_WAITS }))).toBe(3);
  expect(await counted(client.post('/busy', {}, { retry: NO_WAITS }))).toBe(5);
  expect(await counted(client.get('/busy', { retry: { ...NO_WAITS, attempts: 4 } }))).toBe(4);
  expect(await counted(client.post('/busy', {}, ONCE))).toBe(1);
  // A 404 is final, so the default retries are not used. Below, an aborted signal stops the call
  // before anything is sent.
  expect(await counted(client.del('/nowhere'))).toBe(1);
  expect(await counted(client.get('/busy', { signal: AbortSignal.abort() }))).toBe(0);
});

it('replaces a refused token once', async () => {
  const { cloud, client, getToken } = await startWithClient();
  const call = () => client.post('/api/teams/sync-claims', undefined, ONCE);
  await call();

  cloud.state.accounts.withdrawIdTokens();
  expect(await call()).toMatchObject({ ok: true });
  // The first token was kept for the second call; only its refusal asked the provider again, now
  // by force.
  expect(getToken.mock.calls).toEqual([[false], [true]]);

  cloud.faults.add('POST /api/teams/sync-claims', { instead: { status: 401, json: { detail: 'gone' } } });
  const before = cloud.requests.length;
  expect(await call()).toMatchObject({ status: 401 });
  // One request with the old token and one with its replacement; the second 401 is handed back.
  expect(cloud.requests).toHaveLength(before + 2);

  getToken.mockRejectedValue(new Error('The page is gone'));
  expect(await call()).toMatchObject({ error: { kind: 'network', message: 'The page is gone' } });
  // The provider still fails, so a 404 from the server shows that `skipAuth` does without it.
  expect(await client.get('/api/teams/sync-claims', { ...ONCE, skipAuth: true })).toMatchObject({
    status: 404,
  });
});

it('tells only the web API which computer is calling, and only when it says who', async () => {
  const { cloud, line, client } = await startWithClient();
  // `orvaneApi` exists since the import above, so it has to look up its address at the time of a
  // call.
  vi.stubEnv('KESRIN_API_URL', line.address);
  setClientIdentityProvider(() => ({ appVersion: '1.0.22', seatId: 'main hall', deviceId: 'a:1' }));

  await orvaneApi.get('/x');
  await orvaneApi.get('/x', { skipAuth: true });
  await client.get('/x');
  const told = cloud.requests.map(({ headers }) =>
    Object.entries(headers).filter(([name]) => name.startsWith('x-ov-')),
  );
  // In order: with sign-in, with `skipAuth`, and through the other client. The seat id is not
  // among the headers with this prefix.
  expect(told).toEqual([
    [
      ['x-ov-client', 'desktop/1.0.22'],
      ['x-ov-device', 'a:1'],
    ],
    [],
    [],
  ]);

  vi.stubEnv('KESRIN_API_URL', '');
  expect(await orvaneApi.get('/x')).toMatchObject({ ok: false, retryable: false });
  expect(cloud.requests).toHaveLength(3);
});
