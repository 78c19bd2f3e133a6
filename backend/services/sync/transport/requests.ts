import type { ApiClient } from '@backend/services/cloud/apiClient';
import { checkReply, type HttpResult } from '@backend/services/cloud/httpResult';
import { createLogger } from '@backend/utils/logger';
import type { z } from 'zod';
import { noteAnswer } from '../status/cloudReach';
import { withSyncActivity } from '../status/syncActivity';

import { mapFailure, type SyncError } from './syncError';

const logger = createLogger('SyncTransport');

const REPEATED_FAILURE_WINDOW_MS = 60_000;

type SyncFailure = { ok: false; error: SyncError };
export type SyncResult<Data> = { ok: true; data: Data } | SyncFailure;

/** `notModified` when nothing has changed since the ETag that was sent. */
export type ManifestResult<Manifest> =
  | { ok: true; notModified: true }
  | { ok: true; notModified: false; manifest: Manifest; etag: string | null }
  | SyncFailure;

/** What the log says when a request fails: only counts and codes, never a title, a body or an address. */
interface FailureLine {
  message: string;
  counts?: Record<string, number>;
  /** For requests that can fail with every pass: one line a minute. */
  throttled?: boolean;
}

/** What the endpoints need of the web API's client. */
export type SyncApi = Pick<ApiClient, 'get' | 'post' | 'del'>;

/** Every request counts as a transfer for as long as the client works on it, its own retries included. */
export function countingTransfers(api: SyncApi): SyncApi {
  async function count(request: () => Promise<HttpResult>): Promise<HttpResult> {
    const answer = await withSyncActivity(request);
    noteAnswer(answer);
    return answer;
  }

  return {
    get: (path, options) => count(() => api.get(path, options)),
    post: (path, body, options) => count(() => api.post(path, body, options)),
    del: (path, options) => count(() => api.del(path, options)),
  };
}

/** A value that is absent is left out. */
export function withQuery(path: string, values: Record<string, string | number | undefined>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(values)) {
    if (value !== undefined) query.append(name, String(value));
  }
  return query.size > 0 ? `${path}?${query}` : path;
}

/** Checks an answer against its schema; one that differs counts as unreadable. */
export function readAnswer<Data>(
  result: HttpResult,
  schema: z.ZodType<Data>,
  failure: FailureLine,
): SyncResult<Data> {
  const answer = checkReply(result, schema);
  return answer.ok ? { ok: true, data: answer.data } : failed(mapFailure(answer), failure);
}

export async function fetchManifest<Manifest>(
  api: SyncApi,
  path: string,
  etag: string | undefined,
  schema: z.ZodType<Manifest>,
  failure: string,
): Promise<ManifestResult<Manifest>> {
  const result = await api.get(path, etag ? { headers: { 'If-None-Match': etag } } : {});
  if (!result.ok && result.status === 304) return { ok: true, notModified: true };

  const answer = readAnswer(result, schema, { message: failure });
  if (!answer.ok) return answer;

  const newEtag = result.ok ? result.headers.get('etag') : null;
  return { ok: true, notModified: false, manifest: answer.data, etag: newEtag };
}

function failed(error: SyncError, { message, counts, throttled }: FailureLine): SyncFailure {
  const { status, code } = error;
  const data = { status, code, ...counts };

  // A dead sign-in is logged once, where it stops all of sync.
  if (error.kind === 'auth') return { ok: false, error };

  if (throttled) logger.throttle(message, REPEATED_FAILURE_WINDOW_MS, 'warn', message, data);
  else logger.warn(message, data);
  return { ok: false, error };
}
