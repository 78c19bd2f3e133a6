import { createLibraryEndpoints } from './libraryEndpoints';
import { countingTransfers, type SyncApi } from './requests';
import { createTimelineEndpoints } from './timelineEndpoints';

/** The sync engines' one way to the web API. A failure is always an answer; nothing here retries or decides. */
export function createSyncTransport(client: SyncApi) {
  const api = countingTransfers(client);
  return { ...createLibraryEndpoints(api), ...createTimelineEndpoints(api) };
}

export type SyncTransport = ReturnType<typeof createSyncTransport>;
