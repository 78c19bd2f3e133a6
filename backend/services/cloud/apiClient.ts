import { errorMessage } from '@shared/utils/errorName';
import { sleep } from '@shared/utils/sleep';
import type { ShellNetwork } from '@shell/schemes';
import { createLogger } from '../../utils/logger';
import { getCloudSettings } from './cloudSettings';
import { type ApiRequest, exchange, type Fetch } from './exchange';
import type { HttpFailure, HttpResult } from './httpResult';
import { clearCachedToken, getIdToken } from './tokenSource';

interface RetryPolicy {
  /** The first one included. */
  attempts?: number;
  initialDelayMs?: number;
  maxDelayMs?: number;
}

interface RequestOptions extends Pick<ApiRequest, 'headers' | 'skipAuth'> {
  /** For each attempt, from asking for the token to the end of the body. Bytes that move on a slow line extend it. */
  timeoutMs?: number;
  /** `false` for a request that must not be sent twice. */
  retry?: false | RetryPolicy;
  signal?: AbortSignal;
}

/** Every operation answers an `HttpResult`, and none ever rejects. Bodies are JSON both ways. */
export interface ApiClient {
  get(path: string, options?: RequestOptions): Promise<HttpResult>;
  head(path: string, options?: RequestOptions): Promise<HttpResult>;
  post(path: string, body?: unknown, options?: RequestOptions): Promise<HttpResult>;
  put(path: string, body?: unknown, options?: RequestOptions): Promise<HttpResult>;
  del(path: string, options?: RequestOptions & { body?: unknown }): Promise<HttpResult>;
}

const DEFAULT_TIMEOUT_MS = 10_000;
/** 128 kbit/s. A line that carries less counts as dead. */
const SLOWEST_BYTES_PER_MS = 16;
const DEFAULT_READ_ATTEMPTS = 3;
const DEFAULT_WRITE_ATTEMPTS = 5;
const DEFAULT_INITIAL_DELAY_MS = 500;
const DEFAULT_MAX_DELAY_MS = 8000;

const TIMED_OUT: HttpFailure = {
  ok: false,
  error: { kind: 'timeout', message: 'request timed out' },
  retryable: true,
};
const ABORTED: HttpFailure = {
  ok: false,
  error: { kind: 'aborted', message: 'request aborted' },
  retryable: false,
};
const NOT_CONFIGURED: HttpFailure = {
  ok: false,
  error: { kind: 'network', message: 'the service is not configured' },
  retryable: false,
};

const log = createLogger('ApiClient');

let shellFetch: Fetch = fetch;
let openShellSocket: ShellNetwork['openSocket'] = async (url) => new WebSocket(url);

/** Through the desktop's network once there is one, and so through the proxy that a church may have. */
export const fetchThroughShell: Fetch = (url, init) => shellFetch(url, init);

/** For a connection that stays open, by the same way. */
export const openSocket: ShellNetwork['openSocket'] = (url) => openShellSocket(url);

export function useNetwork(network: ShellNetwork): void {
  shellFetch = (url, init) => network.fetch(url, init);
  openShellSocket = (url) => network.openSocket(url);
}

/** For bytes at an address that carries its own permission: no sign-in goes along, and nothing is tried again. */
export const fetchFromNetwork: Fetch = (url, init) => fetchThroughShell(url, init);

/** A client of another service than the web API. An address that is not set makes every call fail at once. */
export function createApiClient(address: string | (() => string | undefined)): ApiClient {
  return makeClient(typeof address === 'string' ? () => address : address, false);
}

/** The client of the web API, and the only one that says which computer is calling. */
export const orvaneApi = makeClient(() => getCloudSettings().webApiUrl, true);

function makeClient(getAddress: () => string | undefined, sendsIdentity: boolean): ApiClient {
  async function call(
    method: ApiRequest['method'],
    path: string,
    { headers, skipAuth, ...options }: RequestOptions = {},
    body?: unknown,
  ): Promise<HttpResult> {
    const address = getAddress();
    if (!address) return NOT_CONFIGURED;

    const url = address.replace(/\/+$/, '') + path;
    return sendWithRetries({ method, url, headers, skipAuth, body, sendsIdentity }, options);
  }

  return {
    get: (path, options) => call('GET', path, options),
    head: (path, options) => call('HEAD', path, options),
    post: (path, body, options) => call('POST', path, options, body),
    put: (path, body, options) => call('PUT', path, options, body),
    del: (path, options) => call('DELETE', path, options, options?.body),
  };
}

async function sendWithRetries(request: ApiRequest, options: RequestOptions): Promise<HttpResult> {
  const isRead = request.method === 'GET' || request.method === 'HEAD';
  const {
    attempts = isRead ? DEFAULT_READ_ATTEMPTS : DEFAULT_WRITE_ATTEMPTS,
    initialDelayMs = DEFAULT_INITIAL_DELAY_MS,
    maxDelayMs = DEFAULT_MAX_DELAY_MS,
  } = options.retry === false ? { attempts: 1 } : (options.retry ?? {});

  let delayMs = initialDelayMs;
  for (let attempt = 1; ; attempt++) {
    const result = await sendAndRecover(request, options);
    if (result.ok || !result.retryable || attempt >= attempts) return result;

    await sleep(delayMs);
    // Each wait is drawn anew, so that a church's computers don't come back all at once.
    delayMs = Math.min(maxDelayMs, initialDelayMs + Math.random() * (delayMs * 3 - initialDelayMs));
  }
}

/** One attempt. A token that the server refuses is replaced once, and the request sent again with the new one. */
async function sendAndRecover(request: ApiRequest, options: RequestOptions): Promise<HttpResult> {
  const result = await sendOnce(request, options);
  if (result.ok || result.status !== 401 || request.skipAuth) return result;

  clearCachedToken();
  try {
    await getIdToken(true);
  } catch (error) {
    log.warn('Token force-refresh after 401 failed', errorMessage(error));
    return result;
  }

  const replayed = await sendOnce(request, options);
  if (!replayed.ok && replayed.status === 401) clearCachedToken();
  return replayed;
}

/** Whatever hangs, be it the token, the server or the line, this answers within the time limit. */
async function sendOnce(
  request: ApiRequest,
  { timeoutMs = DEFAULT_TIMEOUT_MS, signal }: RequestOptions,
): Promise<HttpResult> {
  if (signal?.aborted) return ABORTED;

  const control = new AbortController();
  const interrupted = Promise.withResolvers<HttpFailure>();
  const interrupt = (failure: HttpFailure) => {
    interrupted.resolve(failure);
    control.abort();
  };
  const abort = () => interrupt(ABORTED);
  let timer: NodeJS.Timeout | undefined;
  let endsAt = performance.now() + timeoutMs;
  const extendFor = (bytes: number) => {
    if (control.signal.aborted) return;
    clearTimeout(timer);
    endsAt += bytes / SLOWEST_BYTES_PER_MS;
    timer = setTimeout(() => interrupt(TIMED_OUT), endsAt - performance.now());
  };
  extendFor(0);
  signal?.addEventListener('abort', abort);

  try {
    const answered = exchange(request, fetchThroughShell, control.signal, extendFor);
    return await Promise.race([interrupted.promise, answered]);
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener('abort', abort);
  }
}
