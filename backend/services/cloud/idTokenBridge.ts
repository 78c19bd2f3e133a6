import { randomUUID } from 'node:crypto';
import { errorFields } from '@shared/utils/errorName';
import { createLogger } from '../../utils/logger';
import { clearCachedToken, setTokenProvider } from './tokenSource';

type TokenChangeListener = (token: string | null) => void;

const REFRESH_TIMEOUT_MS = 8000;
const TIMEOUT_WARNING_WINDOW_MS = 60_000;

const log = createLogger('IdTokenBridge');

const listeners = new Set<TokenChangeListener>();
/** Who waits for which answer of the page. */
const waiting = new Map<string, (token: string | null) => void>();
let currentToken: string | null = null;
let askPage: (requestId: string) => boolean = () => false;
let refreshing: Promise<string | null> | null = null;

/** Makes the page the source of every token. `ask` puts a request to it, and answers whether there is a page. */
export function connectIdTokenBridge(ask: (requestId: string) => boolean): void {
  askPage = ask;
  setTokenProvider(async (forceRefresh) => (forceRefresh ? refreshIdTokenNow() : currentToken));
}

/** The last token that the page handed over, or null while nobody is signed in. */
export function getCurrentToken(): string | null {
  return currentToken;
}

/** Calls `listener` with each token that the page hands over, and with null after a sign-out. */
export function addTokenChangeListener(listener: TokenChangeListener): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function receiveIdToken(token: string | null): void {
  currentToken = token;
  clearCachedToken();
  log.info(token ? 'ID token updated' : 'ID token cleared');

  // An answer that is still to come belongs to the session that has just ended.
  if (!token) for (const requestId of [...waiting.keys()]) settle(requestId, null);

  for (const listener of listeners) {
    try {
      listener(token);
    } catch (error) {
      log.warn('token change listener threw', errorFields(error));
    }
  }
}

/** An answer that nobody waits for any more changes nothing. */
export function receiveRefreshedToken({
  requestId,
  token,
}: {
  requestId: string;
  token: string | null;
}): void {
  if (!waiting.has(requestId)) return;

  if (token) currentToken = token;
  settle(requestId, currentToken);
}

/** A newly made token, or the last known one when the page cannot get any. Callers at the same time share it. */
export function refreshIdTokenNow(): Promise<string | null> {
  refreshing ??= requestToken().finally(() => {
    refreshing = null;
  });
  return refreshing;
}

async function requestToken(): Promise<string | null> {
  const requestId = randomUUID();
  const answer = Promise.withResolvers<string | null>();
  const timer = setTimeout(() => {
    log.throttle(
      'token-refresh-timeout',
      TIMEOUT_WARNING_WINDOW_MS,
      'warn',
      'Fresh ID token request timed out',
    );
    settle(requestId, currentToken);
  }, REFRESH_TIMEOUT_MS);
  timer.unref();

  waiting.set(requestId, (token) => {
    clearTimeout(timer);
    answer.resolve(token);
  });
  if (!askPage(requestId)) settle(requestId, currentToken);
  return answer.promise;
}

function settle(requestId: string, token: string | null): void {
  const answer = waiting.get(requestId);
  waiting.delete(requestId);
  answer?.(token);
}
