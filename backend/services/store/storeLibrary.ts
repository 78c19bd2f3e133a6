import { orvaneApi } from '@backend/services/cloud/apiClient';
import { checkReply } from '@backend/services/cloud/httpResult';
import { STORE_LIBRARY_PATH, storeLibrarySchema, storeMarkSyncedPath } from '@cloud/store';
import { log, warnOfStore } from './storeLog';

const REQUEST_TIMEOUT_MS = 10_000;

type LibraryAnswer =
  /** `askedAt` is by the store's clock, which also times what is collected. */
  { ok: true; presetIds: string[]; askedAt: string } | { ok: false; isSignedOut: boolean };

/** The designs that the signed-in person has collected on the web and that no computer has fetched yet. */
export async function fetchUnsyncedPresetIds(since: string | undefined): Promise<LibraryAnswer> {
  const path = since ? `${STORE_LIBRARY_PATH}?since=${encodeURIComponent(since)}` : STORE_LIBRARY_PATH;
  const reply = await orvaneApi.get(path, { retry: false, timeoutMs: REQUEST_TIMEOUT_MS });
  const answer = checkReply(reply, storeLibrarySchema);

  if (answer.ok) {
    const waiting = answer.data.items.filter(({ syncedToDesktop }) => !syncedToDesktop);
    const date = Date.parse(answer.headers.get('Date') ?? '') || Date.now();
    return {
      ok: true,
      presetIds: waiting.map(({ presetId }) => presetId),
      askedAt: new Date(date).toISOString(),
    };
  }

  const isSignedOut = answer.status === 401;
  if (!isSignedOut)
    warnOfStore('Library fetch failed', '', { kind: answer.error.kind, status: answer.status });
  return { ok: false, isSignedOut };
}

/** A mark that fails costs one more, joined or repeated, install. */
export async function markSynced(presetId: string): Promise<void> {
  const reply = await orvaneApi.post(storeMarkSyncedPath(presetId), undefined, {
    retry: false,
    timeoutMs: REQUEST_TIMEOUT_MS,
  });
  if (reply.ok || reply.status === 409) return;

  log.warn('Library sync: installed but mark-synced failed', { presetId, status: reply.status });
}
