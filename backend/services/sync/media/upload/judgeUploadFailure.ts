import { LIBRARY_ERROR_CODES, type LibrarySyncRowState } from '../../ledger/librarySyncRow';
import type { SyncError } from '../../transport/syncError';

interface Verdict {
  state: LibrarySyncRowState;
  lastError: string;
  /** It stays queued, and is tried again by itself. */
  mayPass: boolean;
}

/** The line, the sign-in or the cloud itself is at fault, so any other file would fare alike. */
export function concernsEveryFile({ kind }: SyncError): boolean {
  return ['network', 'server_error', 'rate_limited', 'paused', 'auth'].includes(kind);
}

/** How a file stands whose upload failed. */
export function judgeUploadFailure({ kind, code, status }: SyncError): Verdict {
  const { STORAGE_FULL, ROLE_FORBIDDEN, CLOUD_LIBRARY_PAUSED } = LIBRARY_ERROR_CODES;
  const final = (state: LibrarySyncRowState, lastError: string) => ({ state, lastError, mayPass: false });

  if (code === 'ITEM_REMOVED_COPYRIGHT') return final('removed', code);
  if (kind === 'forbidden') return final('error', ROLE_FORBIDDEN);
  if (kind === 'paused') return { state: 'dirty', lastError: CLOUD_LIBRARY_PAUSED, mayPass: true };
  if (status === 413) {
    return code === STORAGE_FULL ? final('storage_full', code) : final('too_large', 'FILE_TOO_LARGE');
  }
  if (status === 422) return final('error', code ?? 'BODY_INVALID');
  return { state: 'dirty', lastError: code ?? kind, mayPass: true };
}
