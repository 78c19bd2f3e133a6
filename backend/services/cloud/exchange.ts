import { isRecord } from '@shared/utils/isRecord';
import { isWebPage } from '@shared/utils/isWebPage';
import { clientIdentityHeaders } from './clientIdentity';
import type { HttpFailure, HttpResult } from './httpResult';
import { getIdToken } from './tokenSource';

export interface ApiRequest {
  method: 'GET' | 'HEAD' | 'POST' | 'PUT' | 'DELETE';
  url: string;
  headers?: Record<string, string>;
  body?: unknown;
  /** Without it, the token source's token goes along whenever there is one. */
  skipAuth?: boolean;
  /** Whether an authenticated request also says which computer is calling. */
  sendsIdentity: boolean;
}

export type Fetch = (url: string, init?: RequestInit) => Promise<Response>;

const RETRYABLE_STATUSES = new Set([408, 425, 429, 500, 502, 503, 504]);
/** No reply of ours comes near it, and a reply without end must not fill the memory. */
const MAX_BODY_BYTES = 64 * 1024 ** 2;

/** A front door turns these away itself, with a page of its own. */
const TOO_LARGE_STATUS = 413;

const INVALID_JSON = { kind: 'parse', message: 'invalid JSON in response body' } as const;

type NoteBytes = (count: number) => void;

/** Sends a request once and reads all of its answer. `noteBytes` hears of what goes over the line. It never rejects. */
export async function exchange(
  request: ApiRequest,
  fetch: Fetch,
  signal: AbortSignal,
  noteBytes: NoteBytes,
): Promise<HttpResult> {
  const { method, url } = request;
  const body = method === 'GET' || method === 'HEAD' ? undefined : JSON.stringify(request.body);
  noteBytes(body?.length ?? 0);

  try {
    const response = await fetch(url, { method, headers: await buildHeaders(request), body, signal });
    return response.ok ? await readSuccess(method, response, noteBytes) : await readFailure(response);
  } catch (error) {
    const message = error instanceof Error ? error.message : 'network error';
    return { ok: false, error: { kind: 'network', message }, retryable: true };
  }
}

async function buildHeaders({ headers: extra, skipAuth, sendsIdentity }: ApiRequest): Promise<Headers> {
  const headers = new Headers({ 'Content-Type': 'application/json', Accept: 'application/json', ...extra });

  const token = skipAuth ? null : await getIdToken();
  if (token) headers.set('Authorization', `Bearer ${token}`);

  if (sendsIdentity && headers.has('Authorization')) {
    for (const [name, value] of Object.entries(clientIdentityHeaders())) {
      if (!headers.has(name)) headers.set(name, value);
    }
  }
  return headers;
}

async function readSuccess(
  method: ApiRequest['method'],
  response: Response,
  noteBytes: NoteBytes,
): Promise<HttpResult> {
  const { status, headers } = response;
  const text = method === 'HEAD' || status === 204 ? '' : await readText(response, noteBytes);
  if (text === '') return { ok: true, status, data: undefined, headers };

  try {
    return { ok: true, status, data: JSON.parse(text ?? ''), headers };
  } catch {
    return { ok: false, status, error: INVALID_JSON, retryable: false };
  }
}

async function readFailure(response: Response): Promise<HttpFailure> {
  const { status, statusText, headers } = response;
  const text = await readText(response).catch(() => null);
  if (status < 500 && status !== TOO_LARGE_STATUS && isWebPage(text ?? '')) {
    // A filter on the way, which may be gone the next time. The service itself has not refused anything.
    const error = { kind: 'network', message: `a web page in place of an answer (${status})` } as const;
    return { ok: false, error, retryable: true };
  }

  const retryAfter = headers.get('Retry-After');
  const retryAfterMs = retryAfter ? Number(retryAfter) * 1000 : Number.NaN;

  return {
    ok: false,
    status,
    error: {
      kind: 'http',
      message: statusText || `HTTP ${status}`,
      status,
      retryAfterMs: Number.isNaN(retryAfterMs) ? undefined : retryAfterMs,
      detail: readDetail(text ?? ''),
    },
    retryable: RETRYABLE_STATUSES.has(status),
  };
}

/** The web API keeps the reason under `detail`; the smart-features services have a `code` at the top. */
function readDetail(text: string): unknown {
  try {
    const body: unknown = JSON.parse(text);
    if (!isRecord(body)) return undefined;
    if ('detail' in body) return body.detail;
    return typeof body.code === 'string' ? body : undefined;
  } catch {
    return undefined;
  }
}

/** Null when the body is longer than any that we could want. */
async function readText(response: Response, noteBytes?: NoteBytes): Promise<string | null> {
  const chunks: Uint8Array[] = [];
  let size = 0;

  for await (const chunk of response.body ?? []) {
    size += chunk.length;
    if (size > MAX_BODY_BYTES) return null;
    chunks.push(chunk);
    noteBytes?.(chunk.length);
  }
  return new TextDecoder().decode(Buffer.concat(chunks));
}
