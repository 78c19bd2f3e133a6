/*
 * Tries three ways of signing in against a test cloud over HTTP: a browser signs a computer in, a
 * phone does so, and a computer signs a browser in. Each test starts its own cloud through
 * `startWithCaller` and follows a code from where it is made to where it is spent. The first two
 * also check that a wrong verifier and a second use are refused.
 */
import { createHash } from 'node:crypto';
import { customTokenSchema, phoneLinkSchema, webHandoffSchema } from '@cloud/signIn';
import { expect, it } from 'vitest';
import { startTestCloud } from '../testing/startTestCloud';

const VERIFIER = 'a-long-secret';
/**
 * The program sends this ahead and the verifier only with the exchange, where the cloud hashes it
 * in the same way to compare.
 */
const CHALLENGE = createHash('sha256').update(VERIFIER).digest('base64url');
const RUTH = { email: 'ruth@grace.example', password: 'hallelujah' };

async function startWithCaller() {
  const { cloud, line, signIn } = await startTestCloud();
  const post = (path: string, body: object, token?: string) =>
    fetch(`${line.address}${path}`, {
      method: 'POST',
      headers: token ? { Authorization: `Bearer ${token}` } : {},
      body: JSON.stringify(body),
    });
  return { cloud, line, signIn, post };
}

it('gives a browser that signs in a code, which only the computer that asked can use, and once', async () => {
  const { cloud, line, post } = await startWithCaller();
  const address = `${line.address}/desktop-auth?state=s1&challenge=${CHALLENGE}&port=4321`;
  // `manual` keeps `fetch` from following the redirect to port 4321 and leaves its `Location` to
  // be read.
  const submit = (form: Record<string, string>) =>
    fetch(address, { method: 'POST', body: new URLSearchParams(form), redirect: 'manual' });

  expect(await (await submit({ ...RUTH, password: 'wrong' })).text()).toContain('role="alert"');
  // Each call signs in anew and so gets a fresh code.
  const code = async () => {
    const back = new URL((await submit(RUTH)).headers.get('location') ?? '');
    expect([back.origin, back.searchParams.get('state')]).toEqual(['http://127.0.0.1:4321', 's1']);
    return back.searchParams.get('code');
  };
  const exchange = (code: string | null, verifier: string) =>
    post('/api/auth/desktop/exchange', { code, verifier });

  // This failed try spends the code too, since the exchange takes it before it compares the
  // challenge. That is why the next step asks for another.
  expect((await exchange(await code(), 'another')).status).toBe(400);

  const good = await code();
  const { customToken } = customTokenSchema.parse(await (await exchange(good, VERIFIER)).json());
  expect(cloud.state.accounts.verify('custom', customToken)?.uid).toBe('ruth');
  expect((await exchange(good, VERIFIER)).status).toBe(400);
});

it('lets a phone approve the computer whose code was typed into it', async () => {
  const { cloud, post } = await startWithCaller();
  const start = { challenge: CHALLENGE, platform: 'linux', appVersion: '1', deviceLabel: 'Booth' };
  const started = await post('/api/auth/desktop/link/start', start);
  const { code, codeDisplay } = phoneLinkSchema.parse(await started.json());
  const poll = (verifier = VERIFIER) => post('/api/auth/desktop/link/exchange', { code, verifier });

  // Nobody has approved yet, so the computer is told to go on asking.
  expect((await poll()).status).toBe(202);
  expect(cloud.services.signIn.approveOnPhone('none', RUTH.email)).toBeUndefined();
  expect(cloud.services.signIn.approveOnPhone(codeDisplay, RUTH.email)).toEqual({ deviceLabel: 'Booth' });
  // Unlike in the browser's exchange, a wrong verifier doesn't spend this code, so the right one
  // still works after it.
  expect((await poll('another')).status).toBe(410);
  expect(await (await poll()).json()).toEqual({ customToken: expect.any(String) });
  expect((await poll()).status).toBe(410);
});

it('signs a browser in as the program is, at pages of the site alone', async () => {
  const { line, signIn, post } = await startWithCaller();
  const start = (next: string) => post('/api/auth/web-handoff', { next }, signIn());

  expect((await start('/elsewhere')).status).toBe(422);
  const { code } = webHandoffSchema.parse(await (await start('/account')).json());
  const answer = await fetch(`${line.address}/handoff`, {
    method: 'POST',
    body: new URLSearchParams({ code }),
    redirect: 'manual',
  });
  expect(answer.headers.get('location')).toBe('/account');

  // `fetch` keeps no cookies, so the pair before the first semicolon is cut out and sent by hand.
  const page = await fetch(`${line.address}/account`, {
    headers: { Cookie: answer.headers.get('set-cookie')?.split(';')[0] ?? '' },
  });
  expect(await page.text()).toContain(RUTH.email);
});
