/*
 * Drives the local cloud over real HTTP: one request to the sync-claims endpoint, repeated with
 * good, altered, withdrawn and missing tokens, under planned faults, and on lines that are cut and
 * mended. Each test starts a cloud of its own, so faults and withdrawn tokens do not carry over to
 * the next.
 */
import { expect, it } from 'vitest';
import { startTestCloud } from './testing/startTestCloud';

async function startWithCaller() {
  const { cloud, line, signIn } = await startTestCloud();
  const call = (token?: string) =>
    fetch(`${line.address}/api/teams/sync-claims`, {
      method: 'POST',
      headers: token ? { Authorization: `Bearer ${token}` } : {},
    });
  return { cloud, line, signIn, call };
}

it('answers a member, and refuses whoever is none', async () => {
  const { cloud, signIn, call } = await startWithCaller();
  const token = signIn('operator');

  expect(await (await call(token)).json()).toEqual({ claimUpdated: true, role: 'operator' });
  expect(await (await call(token)).json()).toEqual({ claimUpdated: false, role: 'operator' });

  expect((await call()).status).toBe(401);
  // One added character is enough to spoil a token.
  expect((await call(`${token}x`)).status).toBe(401);

  // Tokens handed out earlier stop working, while a new sign-in gets through.
  cloud.state.accounts.withdrawIdTokens();
  expect((await call(token)).status).toBe(401);
  expect((await call(signIn('operator'))).status).toBe(200);

  // 403 and not 401: the token is good, but the person's record is gone.
  cloud.state.documents.commit({ 'users/sam': null });
  expect((await call(signIn('operator'))).status).toBe(403);
});

it('fails as planned, before or after the request took effect', async () => {
  const { cloud, signIn, call } = await startWithCaller();
  const token = signIn();
  const instead = { status: 503, json: { detail: 'busy' } };

  cloud.faults.add('POST /api/teams/{rest+}', { instead, times: 1 });
  expect((await call(token)).status).toBe(503);

  // The request is carried out and its answer lost. That is why the repeat below finds the claim
  // in place and reports false.
  cloud.faults.add('POST /api/teams/sync-claims', { instead: 'hang-up', tookEffect: true, times: 1 });
  await expect(call(token)).rejects.toThrow();
  expect(await (await call(token)).json()).toMatchObject({ claimUpdated: false });
});

it('can be out of reach for one computer alone', async () => {
  const { cloud, line, signIn, call } = await startWithCaller();
  const other = await cloud.openLine();

  line.cut();
  await expect(call(signIn())).rejects.toThrow();
  // Even a 404 is an answer: fetch rejects when the line is cut, so this shows that the other line
  // still works.
  expect((await fetch(`${other.address}/nowhere`)).status).toBe(404);

  line.mend();
  expect((await call(signIn())).status).toBe(200);
});

it('outlives a program that dies in the middle of an upload', async () => {
  const { line, signIn, call } = await startWithCaller();
  // The stream is not closed after its first 1024 bytes, so the upload hangs until the timeout of
  // 200 ms aborts it.
  const unfinished = new ReadableStream({ start: (content) => content.enqueue(new Uint8Array(1024)) });
  const upload = fetch(line.address, {
    method: 'POST',
    body: unfinished,
    duplex: 'half',
    signal: AbortSignal.timeout(200),
  });

  await expect(upload).rejects.toThrow();
  expect((await call(signIn())).status).toBe(200);
});
