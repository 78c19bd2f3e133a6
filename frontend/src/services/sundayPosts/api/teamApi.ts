/*
 * Sends one signed-in request below a church's address and returns the parsed JSON. A single abort
 * signal spans getting the token, sending and reading the answer, so the time limit holds for the
 * whole call and not for each part. Failures before an answer get status 0, later ones keep the
 * status of the response.
 */
import { isRecord } from '@shared/utils/isRecord';
import { getCloudAuth } from '@/services/cloud/cloudClient';
import { SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';

const DEFAULT_TIMEOUT_MS = 20_000;

interface TeamApiCall {
  teamId: string;
  /** Below the church, with its leading slash. */
  path: string;
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE';
  /** Values that are undefined are left out. */
  query?: Record<string, string | number | undefined>;
  body?: object | FormData;
  timeoutMs?: number;
}

/** Asks the web API about the church's posts, and answers its JSON. Whatever goes wrong is a `SundayPostsApiError`. */
export async function teamApiRequest({
  teamId,
  path,
  method = 'GET',
  query = {},
  body,
  timeoutMs = DEFAULT_TIMEOUT_MS,
}: TeamApiCall): Promise<unknown> {
  const signal = AbortSignal.timeout(timeoutMs);
  // The address and the token are made inside the callback, so that a failure there is converted
  // by `send` as well.
  const response = await send(signal, async () => {
    // A form gets no content type here: `fetch` has to set it together with the boundary that
    // separates the fields.
    const isForm = body instanceof FormData;
    return fetch(addressOf(teamId, path, query), {
      method,
      headers: {
        Authorization: `Bearer ${await idToken(signal)}`,
        ...(body && !isForm && { 'Content-Type': 'application/json' }),
      },
      body: isForm ? body : body && JSON.stringify(body),
      signal,
    });
  });

  if (!response.ok) throw await refusalOf(response);
  try {
    return await response.json();
  } catch {
    throw new SundayPostsApiError({
      status: response.status,
      code: signal.aborted ? 'TIMEOUT' : 'BAD_RESPONSE',
    });
  }
}

async function send(signal: AbortSignal, request: () => Promise<Response>): Promise<Response> {
  try {
    return await request();
  } catch (error) {
    // "NOT_SIGNED_IN" from `idToken` must pass unchanged, or it would be reported as "NETWORK" and
    // `mightPass` would advise a retry.
    if (error instanceof SundayPostsApiError) throw error;
    throw new SundayPostsApiError({ status: 0, code: signal.aborted ? 'TIMEOUT' : 'NETWORK' });
  }
}

function addressOf(teamId: string, path: string, query: NonNullable<TeamApiCall['query']>): string {
  const values = Object.entries(query).flatMap(([name, value]) =>
    value === undefined ? [] : [[name, String(value)]],
  );
  const search = values.length > 0 ? `?${new URLSearchParams(values)}` : '';
  return `${window.appAPI.cloudSettings?.webApiUrl}/api/teams/${encodeURIComponent(teamId)}${path}${search}`;
}

/** Getting a token can take a request of its own, which ends with this one's time. */
async function idToken(signal: AbortSignal): Promise<string> {
  const user = (await getCloudAuth().catch(() => null))?.currentUser();
  if (!user) throw new SundayPostsApiError({ status: 0, code: 'NOT_SIGNED_IN' });

  // `getIdToken` is given no signal, so it races against a promise that never resolves and rejects
  // on abort. `send` then sees the aborted signal and reports "TIMEOUT".
  const { promise, reject } = Promise.withResolvers<never>();
  signal.addEventListener('abort', () => reject(signal.reason), { once: true });
  return Promise.race([user.getIdToken(), promise]);
}

async function refusalOf(response: Response): Promise<SundayPostsApiError> {
  // A refusal need not be JSON, for example an HTML page from a proxy. The status still reaches
  // the caller, with null for the rest.
  const body: unknown = await response.json().catch(() => null);
  const detail = isRecord(body) && isRecord(body.detail) ? body.detail : {};
  const textOf = (value: unknown) => (typeof value === 'string' ? value : null);

  return new SundayPostsApiError({
    status: response.status,
    code: textOf(detail.code),
    field: textOf(detail.field),
    currentRev: typeof detail.currentRev === 'number' ? detail.currentRev : null,
  });
}
