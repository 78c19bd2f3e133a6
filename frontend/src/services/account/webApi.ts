import { isWebPage } from '@shared/utils/isWebPage';
import { withTimeout } from '@shared/utils/withTimeout';
import { getCloudAuth } from '@/services/cloud/cloudClient';

/** An answer of the web API other than success. */
export class WebApiError extends Error {
  override name = 'WebApiError';

  constructor(
    path: string,
    readonly status: number,
    readonly body: string,
  ) {
    super(`${path} failed (${status}): ${body}`);
  }
}

const PASSING_STATUSES = new Set([408, 425, 429]);

/** Whether the web API itself has said no. Any other failure may pass. */
export function isRefusal(error: unknown): boolean {
  if (!(error instanceof WebApiError) || isWebPage(error.body)) return false;
  return error.status < 500 && !PASSING_STATUSES.has(error.status);
}

interface WebApiCall {
  method?: 'POST' | 'PUT' | 'PATCH';
  body?: object;
  /** Of whoever was signed in when it was asked for; otherwise of the user of this moment. */
  token?: Promise<string>;
  /** For the whole exchange, from asking for the user's token to the end of the answer. */
  limitMs: number;
}

/** Rejects when nobody is signed in. */
export async function idToken(): Promise<string> {
  const auth = await getCloudAuth();
  const token = await auth.currentUser()?.getIdToken();
  if (!token) throw new Error('Not authenticated');
  return token;
}

/** The address of a page of the web site. */
export function webPage(path: string): string {
  return `${window.appAPI.cloudSettings?.websiteUrl}${path}`;
}

/** Calls the web API without saying who is calling, and answers whatever it says. */
export function postAnonymously(path: string, body: object, signal: AbortSignal): Promise<Response> {
  return fetch(`${window.appAPI.cloudSettings?.webApiUrl}${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    signal,
  });
}

/** Calls the web API as the signed-in user, and reads the answer. Rejects unless that is a success. */
export async function callWebApi(
  path: string,
  { method = 'POST', body, token, limitMs }: WebApiCall,
): Promise<unknown> {
  const abort = new AbortController();

  async function exchange(): Promise<unknown> {
    const response = await fetch(`${window.appAPI.cloudSettings?.webApiUrl}${path}`, {
      method,
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${await (token ?? idToken())}` },
      body: body && JSON.stringify(body),
      signal: abort.signal,
    });
    const text = await response.text();
    if (!response.ok) throw new WebApiError(path, response.status, text);
    return text ? JSON.parse(text) : undefined;
  }

  try {
    return await withTimeout(exchange(), limitMs);
  } finally {
    abort.abort();
  }
}
