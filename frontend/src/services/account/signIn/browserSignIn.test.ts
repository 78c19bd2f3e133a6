/*
 * Plays whole browser sign-ins through the session store, with the bridge, the web API and the
 * cloud replaced by stubs and the clock by fake timers. Each sign-in registers its callbacks in
 * the shared `browser` object, which also keeps the addresses opened. A test starts a sign-in,
 * reads the state out of the newest address, and then answers as the browser would, by port or by
 * link. The session store lives on from test to test, so every test brings it back to idle.
 */
import type { BrowserReturn } from '@shared/bridge/account';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import {
  cancelBrowserSignIn,
  retryBrowserSignIn,
  signInFromWorkspace,
  startBrowserSignIn,
  useBrowserSignInSession,
} from './browserSignInSession';

vi.mock('@/services/cloud/cloudClient', () => ({
  getCloudAuth: async () => ({ signInWithCustomToken: async (token: string) => ({ uid: token }) }),
}));
// Settling the account is left out, so a sign-in succeeds as soon as the exchange has given a
// user.
vi.mock('./completeSignIn', () => ({ completeSignIn: async () => {} }));

const browser = {
  opened: [] as URL[],
  // Each new sign-in puts its own callback here and in `follows`, so a return reaches the latest
  // sign-in alone.
  returns: (_result: BrowserReturn) => {},
  follows: (_link: string) => {},
};
/**
 * Undefined makes the listener fail to start, which leaves the link as the only way back.
 */
let port: number | undefined;
let exchange: (body: string) => Response;

beforeEach(() => {
  vi.useFakeTimers();
  Object.assign(browser, { opened: [] });
  port = 4321;
  exchange = () => Response.json({ customToken: 'ruth' });

  vi.stubGlobal('authAPI', {
    onDeepLink: (follows: typeof browser.follows) => {
      Object.assign(browser, { follows });
      return () => {};
    },
    onLoopbackCallback: (returns: typeof browser.returns) => {
      Object.assign(browser, { returns });
      return () => {};
    },
    startLoopback: async () => (port ? { ok: true, port } : { ok: false, error: 'EACCES' }),
    stopLoopback: async () => {},
  });
  vi.stubGlobal('appAPI', {
    cloudSettings: { webApiUrl: 'https://api.example', websiteUrl: 'https://site.example' },
    shell: {
      openExternal: async (url: string) => {
        browser.opened.push(new URL(url));
        return { success: true };
      },
    },
  });
  // `exchange` is looked up when the request is made, so a test can still replace it after the
  // sign-in has started.
  vi.stubGlobal('fetch', async (_url: string, { body }: { body: string }) => exchange(body));
});
afterEach(() => vi.useRealTimers());

const session = useBrowserSignInSession.getState;

/** Starts a sign-in, and answers the address that the browser has been sent to. */
async function start(request?: Parameters<typeof startBrowserSignIn>[0]) {
  // Not awaited, because it settles only after the browser has come back. Once the phase is
  // "waiting", the address has been opened and recorded.
  void startBrowserSignIn(request);
  await vi.waitFor(() => expect(session().phase).toBe('waiting'));
  const { searchParams } = browser.opened.at(-1) ?? new URL('https://nowhere.example');
  return { searchParams, state: searchParams.get('state') ?? '' };
}

test('takes the code of its own sign-in alone, by port or by link', async () => {
  const onCompleted = vi.fn();
  const { state, searchParams } = await start({ method: 'choose-account', onCompleted });
  expect([searchParams.get('port'), searchParams.get('method')]).toEqual(['4321', 'choose-account']);

  // A wrong state is ignored on both ways back and does not end the wait, so the real return can
  // still arrive.
  browser.returns({ state: 'guess', code: '1' });
  browser.follows('orvane://auth?state=guess&code=1');
  // Long enough for a wrongly accepted code to show, and well short of the 20 seconds after which
  // the phase would change by itself.
  await vi.advanceTimersByTimeAsync(1000);
  expect(session().phase).toBe('waiting');

  browser.returns({ state, code: '1' });
  await vi.waitFor(() => expect(onCompleted).toHaveBeenCalledOnce());

  port = undefined;
  // The same mock is passed again, so the second completion is its second call.
  const next = await start({ onCompleted });
  expect(next.searchParams.has('port')).toBe(false);
  browser.follows(`orvane://auth?state=${next.state}&code=2`);
  await vi.waitFor(() => expect(onCompleted).toHaveBeenCalledTimes(2));
});

// Each row holds the expected error and what happens once the browser is open. A link with neither
// code nor error counts as "network". The ten minutes equal the limit for the return. Status 400
// means an expired code, while a 200 whose body holds no token is again "network".
test.each([
  ['browser-error', (state: string) => browser.returns({ state, error: 'denied' })],
  ['network', (state: string) => browser.follows(`orvane://auth?state=${state}`)],
  ['timeout', () => vi.advanceTimersByTimeAsync(10 * 60_000)],
  [
    'code-expired',
    (state: string) => {
      exchange = () => new Response('', { status: 400 });
      browser.returns({ state, code: '1' });
    },
  ],
  [
    'network',
    (state: string) => {
      exchange = () => Response.json({});
      browser.returns({ state, code: '1' });
    },
  ],
])('ends with %s when %#', async (error, happen) => {
  // With no `onFailed` in the request, the session itself keeps the error.
  const { state } = await start();
  await happen(state);
  await vi.waitFor(() => expect(session()).toMatchObject({ phase: 'idle', error }));
});

test('a button without room for progress has its failure told in a notice', async () => {
  signInFromWorkspace();
  await vi.waitFor(() => expect(session().phase).toBe('waiting'));
  const state = browser.opened.at(-1)?.searchParams.get('state') ?? '';
  browser.returns({ state, error: 'denied' });
  // The error is null because `onFailed` took it. The session turns idle just before the notice is
  // raised, in the same step, so the notice is there by the next line.
  await vi.waitFor(() => expect(session()).toMatchObject({ phase: 'idle', error: null }));
  expect(useNotificationStore.getState().toasts).toMatchObject([
    { kind: 'error', message: "Sign-in was stopped in your browser. Try again when you're ready." },
  ]);
});

test('a cancel is no failure, and a new sign-in is not disturbed by the last', async () => {
  const first = await start();
  // The long-wait timer starts before the browser is opened, so 20 seconds from here are sure to
  // reach it.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(session().phase).toBe('waiting-long');

  retryBrowserSignIn();
  await vi.waitFor(() => expect(session().phase).toBe('waiting'));
  // The retry has its own state, so the code of the first sign-in no longer fits. The null error
  // also shows that the aborted first one reported nothing.
  browser.returns({ state: first.state, code: '1' });
  await vi.advanceTimersByTimeAsync(1000);
  expect(session()).toMatchObject({ phase: 'waiting', error: null });

  cancelBrowserSignIn();
  await vi.advanceTimersByTimeAsync(1000);
  expect(session()).toMatchObject({ phase: 'idle', error: null });
});
