import {
  type LibraryPushItem,
  libraryDeleteAnswer,
  libraryLabels,
  libraryManifestPage,
  libraryPullAnswer,
  libraryPushAnswer,
  mediaFolderList,
} from '@cloud/sync/library';
import { LIBRARY_BATCH_SIZE } from '@cloud/sync/limits';
import type { MediaFolderOp } from '@shared/mediaFolders/types';
import { fetchManifest, readAnswer, type SyncApi, withQuery } from './requests';

const LIBRARY = '/api/sync/library';

/** The team's library. */
export function createLibraryEndpoints(api: SyncApi) {
  return {
    /** One page of what changed since `since`. The ETag stands for the whole library, so it goes with page one only. */
    fetchLibraryManifest(params: { teamId: string; since?: number; cursor?: string; etag?: string }) {
      // The ETag is taken out here because it travels as an `If-None-Match` header, not in the
      // query. A `since` of 0 is still sent, as `withQuery` drops only undefined values.
      const { etag, ...query } = params;
      const path = withQuery(`${LIBRARY}/manifest`, query);
      return fetchManifest(api, path, etag, libraryManifestPage, 'Manifest fetch failed');
    },

    async pullLibraryItems({ teamId, ids }: { teamId: string; ids: readonly string[] }) {
      assertBatchSize('pullLibraryItems', ids);
      // With no ids the result is already known, so no request is made.
      if (ids.length === 0) return { ok: true as const, data: { items: [], missing: [] } };

      const answer = await api.get(withQuery(`${LIBRARY}/items`, { teamId, ids: ids.join() }));
      return readAnswer(answer, libraryPullAnswer, {
        message: 'Pull items failed',
        counts: { ids: ids.length },
      });
    },

    async pushLibraryItems(request: { teamId: string; items: readonly LibraryPushItem[] }) {
      assertBatchSize('pushLibraryItems', request.items);

      // Unlike pull and delete, an empty list is still posted.
      return readAnswer(await api.post(`${LIBRARY}/items`, request), libraryPushAnswer, {
        message: 'Push items failed',
        counts: { items: request.items.length },
      });
    },

    async deleteLibraryItems(request: { teamId: string; pushId: string; ids: readonly string[] }) {
      assertBatchSize('deleteLibraryItems', request.ids);
      if (request.ids.length === 0) return { ok: true as const, data: { results: [] } };

      return readAnswer(await api.del(`${LIBRARY}/items`, { body: request }), libraryDeleteAnswer, {
        message: 'Delete items failed',
        counts: { ids: request.ids.length },
      });
    },

    async getLibraryLabels({ teamId }: { teamId: string }) {
      const answer = await api.get(withQuery(`${LIBRARY}/labels`, { teamId }));
      return readAnswer(answer, libraryLabels, { message: 'Labels fetch failed' });
    },

    async getMediaFolders({ teamId }: { teamId: string }) {
      const answer = await api.get(withQuery(`${LIBRARY}/folders`, { teamId }));
      // Throttling goes by message, so failed fetches and failed pushes of folders are limited
      // separately.
      return readAnswer(answer, mediaFolderList, { message: 'Media folders fetch failed', throttled: true });
    },

    /** Answers the whole list as it is after the operations. */
    async pushMediaFolders(request: { teamId: string; ops: readonly MediaFolderOp[] }) {
      return readAnswer(await api.post(`${LIBRARY}/folders`, request), mediaFolderList, {
        message: 'Media folders push failed',
        counts: { ops: request.ops.length },
        throttled: true,
      });
    },
  };
}

/** The server refuses a larger batch, so one is a mistake of the caller. */
function assertBatchSize(operation: string, entries: readonly unknown[]): void {
  // A batch of exactly `LIBRARY_BATCH_SIZE` passes.
  if (entries.length > LIBRARY_BATCH_SIZE) {
    // The callers are async, so this reaches them as a rejected promise, not as an `ok: false`
    // result, and before any request is sent.
    throw new Error(`${operation}: batch size ${entries.length} exceeds max ${LIBRARY_BATCH_SIZE}`);
  }
}
