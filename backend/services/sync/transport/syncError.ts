import type { HttpFailure } from '@backend/services/cloud/httpResult';
import { CLOUD_LIBRARY_PAUSED_CODE, ROLE_FORBIDDEN_CODE } from '@cloud/sync/limits';
import { isRecord } from '@shared/utils/isRecord';
import { withoutUndefined } from '@shared/utils/withoutUndefined';

type SyncErrorKind =
  /** The sign-in is dead: the HTTP client has already tried a fresh token. */
  | 'auth'
  /** Support has paused the church's cloud library. Writes wait. */
  | 'paused'
  /** The person's role may not make this change. */
  | 'forbidden'
  /** The server refuses this computer the team's cloud copy. */
  | 'denied'
  | 'rate_limited'
  | 'server_error'
  /** The answer cannot be read. */
  | 'invalid_response'
  /** The server disagrees with the request itself. */
  | 'protocol'
  | 'network';

/** Why a request to the cloud failed, as the engines tell failures apart. */
export interface SyncError {
  kind: SyncErrorKind;
  /** Absent when no answer came. */
  status?: number;
  /** Whether the same request may succeed later. */
  retryable: boolean;
  message: string;
  /** The server's own name for the reason. */
  code?: string;
  /** The fields that the server found wrong, such as "items.3.title". */
  fields?: string[];
  retryAfterMs?: number;
}

/** What the server itself says of a refusal. */
export function detailOf({ error }: HttpFailure): Record<string, unknown> {
  return error.kind === 'http' && isRecord(error.detail) ? error.detail : {};
}

export function mapFailure(failure: HttpFailure): SyncError {
  const { status, retryable, error } = failure;
  const detail = detailOf(failure);
  const code = typeof detail.code === 'string' ? detail.code : undefined;
  const kind = kindOf(status, code, error.kind === 'parse');

  return withoutUndefined({
    kind,
    status,
    retryable,
    message: error.message,
    code,
    fields: textList(detail.fields),
    retryAfterMs: error.kind === 'http' && kind === 'rate_limited' ? error.retryAfterMs : undefined,
  });
}

function kindOf(status: number | undefined, code: string | undefined, unreadable: boolean): SyncErrorKind {
  if (status === 401) return 'auth';
  if (status === 403) {
    if (code === CLOUD_LIBRARY_PAUSED_CODE) return 'paused';
    return code === ROLE_FORBIDDEN_CODE ? 'forbidden' : 'denied';
  }
  if (status === 429) return 'rate_limited';
  if (status && status >= 500) return 'server_error';
  if (unreadable) return 'invalid_response';
  return status && status >= 400 ? 'protocol' : 'network';
}

/** A malformed list is no list: the caller must not act on half of it. */
function textList(value: unknown): string[] | undefined {
  if (!Array.isArray(value) || value.length === 0) return undefined;
  return value.every((entry) => typeof entry === 'string') ? value : undefined;
}
