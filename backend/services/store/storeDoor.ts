/*
 * Asks the store for one design and turns what comes back into either a checked record or one of a
 * few failure codes. A request goes out only once there is an ID token and the id has passed its
 * check. The outcome is a value in both cases, so callers branch on `ok` and need no catch.
 */
import { orvaneApi } from '@backend/services/cloud/apiClient';
import { checkReply, type HttpFailure } from '@backend/services/cloud/httpResult';
import { getIdToken } from '@backend/services/cloud/tokenSource';
import { type StoreDownloadRecord, storeDownloadPath, storeDownloadSchema } from '@cloud/store';
import { isPresetFileId } from '@shared/presets/document';
import type { StoreDoorFailure } from '@shared/store/installResult';
import { errorName } from '@shared/utils/errorName';
import { log, warnOfStore } from './storeLog';

const DOOR_TIMEOUT_MS = 15_000;

const REFUSALS: Partial<Record<number, StoreDoorFailure>> = {
  401: 'signed_out',
  403: 'forbidden',
  404: 'not_found',
};

/** What the store handed over, and when it did by this computer's clock. */
export interface StoreDelivery {
  record: StoreDownloadRecord;
  receivedAt: number;
}

export type StoreDoorAnswer = ({ ok: true } & StoreDelivery) | { ok: false; failure: StoreDoorFailure };

/** Whether an id can be asked for. It becomes the name of the design's file. */
export function isStoreId(value: unknown): value is string {
  // The first character must be an ASCII letter or digit, so "a-1" can pass where "-a1" cannot.
  return isPresetFileId(value) && /^[A-Za-z0-9]/.test(value);
}

function failureOf({ error, status }: HttpFailure): StoreDoorFailure {
  // A 403 gives 'forbidden', while a status without an entry, such as 500, gives 'server'.
  if (error.kind === 'http') return REFUSALS[error.status] ?? 'server';
  // With no status at all, nothing shows that the store was reached, hence 'network'.
  return error.kind === 'parse' || status !== undefined ? 'server' : 'network';
}

async function isSignedIn(): Promise<boolean> {
  try {
    return (await getIdToken()) !== null;
  } catch (error) {
    // A token source that throws counts as signed out, which keeps the promise not to reject.
    log.warn('No ID token for a store install', { error: errorName(error) });
    return false;
  }
}

/** Asks for one design, once. It never rejects. */
export async function requestStoreDownload(storeId: string): Promise<StoreDoorAnswer> {
  if (!(await isSignedIn())) return { ok: false, failure: 'signed_out' };
  if (!isStoreId(storeId)) return { ok: false, failure: 'not_found' };

  const reply = await orvaneApi.post(storeDownloadPath(storeId), undefined, {
    retry: false,
    timeoutMs: DOOR_TIMEOUT_MS,
  });
  // A record that names another design fails the schema, so it cannot be installed under this id.
  const answer = checkReply(
    reply,
    storeDownloadSchema.refine(({ id }) => id === storeId),
  );
  if (answer.ok) return { ok: true, record: answer.data, receivedAt: Date.now() };

  const failure = failureOf(answer);
  warnOfStore('Store download refused', `${storeId}:${failure}`, {
    storeId,
    failure,
    status: answer.status ?? null,
  });
  return { ok: false, failure };
}
