import { errorName } from '@shared/utils/errorName';
import type { CloudUser } from '@/services/cloud/CloudAuth';
import { createRendererLogger } from '@/utils/logger';
import { postAnonymously, webPage } from '../webApi';
import { signInWithTokenOf } from './exchangeCode';
import { SignInError } from './signInErrors';
import { challengeOf, randomSecret } from './verifier';

const RETURN_LIMIT_MS = 10 * 60_000;
const LONG_WAIT_MS = 20_000;
const EXCHANGE_LIMIT_MS = 20_000;

export type BrowserSignInPhase = 'starting' | 'waiting' | 'waiting-long' | 'finishing';

interface BrowserSignInOptions {
  /** Ends the wait for the browser. Once that has come back, the sign-in runs to its end. */
  signal: AbortSignal;
  /** One of the site's ways to sign in, to begin with. */
  method?: string;
  onPhase(phase: BrowserSignInPhase): void;
  onAuthUrl(url: string): void;
}

const logger = createRendererLogger('browserSignIn');

/** The state of the latest sign-in, which alone may close the port that all of them share. */
let latestState: string | undefined;

interface SignInReturn {
  state: string | null;
  code?: string | null;
  error?: string;
}

function readDeepLink(url: string): SignInReturn {
  const query = new URLSearchParams(url.split('?')[1]);
  return { state: query.get('state'), code: query.get('code') };
}

/** The port for the browser to come back to. Without one, it comes back by a link that opens this program. */
async function openReturnPort(expectedState: string): Promise<number | undefined> {
  const listener = await window.authAPI
    .startLoopback({ expectedState })
    .catch((error) => ({ ok: false as const, error: errorName(error) }));
  if (listener.ok) return listener.port;

  logger.warn('Loopback listener unavailable — using deep link', listener.error);
  return undefined;
}

async function openBrowser(url: string): Promise<void> {
  const opened = await window.appAPI.shell.openExternal(url);
  if (!opened.success) throw new SignInError('open-failed', { cause: opened.error });
}

/** Has the operator sign in on the web site, in their own browser, and takes over what it brings back. */
export async function signInByBrowser({
  signal,
  method,
  onPhase,
  onAuthUrl,
}: BrowserSignInOptions): Promise<CloudUser> {
  const state = randomSecret(16);
  const verifier = randomSecret(32);
  latestState = state;

  const returned = Promise.withResolvers<string>();
  // The sign-in can fail before anyone waits for this.
  returned.promise.catch(() => {});

  function acceptReturn({ state: returnedState, code, error }: SignInReturn): void {
    if (returnedState !== state) logger.warn('Sign-in return with mismatched state ignored');
    else if (code) returned.resolve(code);
    else returned.reject(new SignInError(error ? 'browser-error' : 'network'));
  }

  const stops = [
    window.authAPI.onDeepLink((url) => acceptReturn(readDeepLink(url))),
    window.authAPI.onLoopbackCallback(acceptReturn),
  ];
  const longWait = setTimeout(() => onPhase('waiting-long'), LONG_WAIT_MS);
  const limit = setTimeout(() => returned.reject(new SignInError('timeout')), RETURN_LIMIT_MS);
  signal.addEventListener('abort', () => returned.reject(signal.reason));

  try {
    onPhase('starting');
    const port = await openReturnPort(state);
    const query = new URLSearchParams({ state, challenge: await challengeOf(verifier) });
    if (port) query.set('port', String(port));
    if (method) query.set('method', method);

    const url = webPage(`/desktop-auth?${query}`);
    onAuthUrl(url);
    signal.throwIfAborted();
    await openBrowser(url);
    onPhase('waiting');

    const code = await returned.promise;
    clearTimeout(longWait);
    onPhase('finishing');
    return await exchange(code, verifier);
  } finally {
    clearTimeout(longWait);
    clearTimeout(limit);
    for (const stop of stops) stop();
    if (latestState === state) {
      window.authAPI
        .stopLoopback()
        .catch((error) => logger.warn('Failed to stop loopback listener', errorName(error)));
    }
  }
}

async function exchange(code: string, verifier: string): Promise<CloudUser> {
  const signal = AbortSignal.timeout(EXCHANGE_LIMIT_MS);
  const answer = await postAnonymously('/api/auth/desktop/exchange', { code, verifier }, signal).catch(
    (error) => {
      throw new SignInError('network', { cause: error });
    },
  );
  if (!answer.ok) throw new SignInError(answer.status === 400 ? 'code-expired' : 'network');
  return signInWithTokenOf(answer);
}
