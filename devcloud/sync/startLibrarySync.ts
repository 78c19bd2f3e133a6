/*
 * Serves the shared library over HTTP, with one TeamLibrary per church that is created when first
 * needed. Reading takes membership; changing also takes the role for it, and pushes and folder
 * changes are refused while the church is paused. After a change, the new revisions are written to
 * a document, so listening pages know to fetch the manifest and then the items. The helpers
 * returned at the end let the media routes work on the same libraries and announce in the same
 * way.
 */
import { libraryPushItem } from '@cloud/sync/library';
import { LIBRARY_BATCH_SIZE, ROLE_FORBIDDEN_CODE } from '@cloud/sync/limits';
import type { MediaFolderOp } from '@shared/mediaFolders/types';
import { z } from 'zod';
import { Refusal } from '../frame/answers';
import type { CloudRequest } from '../frame/CloudRequest';
import type { ServiceFrame } from '../frame/ServiceFrame';
import type { SyncRules } from './SyncRules';
import { TeamLibrary } from './TeamLibrary';

/**
 * The items stay unchecked here, so that the route can check them itself and name the faulty
 * fields.
 */
const pushRequest = z.object({ teamId: z.string(), items: z.array(z.unknown()).max(LIBRARY_BATCH_SIZE) });

const deleteRequest = z.object({
  teamId: z.string(),
  pushId: z.string(),
  ids: z.array(z.string()).max(LIBRARY_BATCH_SIZE),
});

/**
 * Shared by the two fields that may be null: a new folder's parent and the folder in which media
 * are placed.
 */
const folderId = z.string().nullable();
const folderRequest = z.object({
  teamId: z.string(),
  ops: z
    .array(
      z.discriminatedUnion('op', [
        z.object({
          op: z.literal('createFolder'),
          folderId: z.string(),
          name: z.string(),
          parentId: folderId,
        }),
        z.object({ op: z.literal('renameFolder'), folderId: z.string(), name: z.string() }),
        z.object({ op: z.literal('deleteFolder'), folderId: z.string() }),
        z.object({ op: z.literal('placeMedia'), mediaIds: z.array(z.string()).max(500), folderId }),
      ]) satisfies z.ZodType<MediaFolderOp>,
    )
    .max(50),
});

/** The library that all computers of a church share. */
export function startLibrarySync(cloud: ServiceFrame, rules: SyncRules) {
  const { documents, now } = cloud.state;
  const libraries = new Map<string, TeamLibrary>();

  function libraryOf(teamId: string): TeamLibrary {
    const library = libraries.get(teamId) ?? new TeamLibrary(now);
    // Stored at once, so later requests for the church meet the same library and its revisions go
    // on counting.
    libraries.set(teamId, library);
    return library;
  }

  function libraryAsked(request: CloudRequest): TeamLibrary {
    // Membership is checked before the library is looked up, so a stranger's request creates none.
    return libraryOf(request.member(request.url.searchParams.get('teamId') ?? '').teamId);
  }

  /** Only some roles may change what the church shares. */
  function refuseOtherRoles(request: CloudRequest, teamId: string): void {
    // Comes first and outside the try, so that a request from a non-member keeps its own refusal
    // and only the missing role turns into the role code.
    request.member(teamId);
    try {
      request.memberWho('library.edit', teamId);
    } catch {
      throw new Refusal(403, ROLE_FORBIDDEN_CODE);
    }
  }

  /** Tells the pages that listen that there is something to pull. */
  function announce(teamId: string): void {
    // Sends just the three revisions; the content has to be fetched through the routes.
    documents.update(`teams/${teamId}/syncMeta/libraryPointer`, libraryOf(teamId).revisions);
  }

  cloud.route('GET /api/sync/library/manifest', (request) => {
    const library = libraryAsked(request);
    const { searchParams } = request.url;
    const headers = { ETag: library.etag };
    // A client whose copy is current gets no body, and the rows are not gathered for it.
    if (request.headers['if-none-match'] === library.etag) return { status: 304, headers };

    // A missing parameter is null, which Number turns into 0: everything, from the first page.
    const page = library.manifest(Number(searchParams.get('since')), Number(searchParams.get('cursor')));
    return { headers, json: page };
  });

  cloud.route('GET /api/sync/library/items', (request) => {
    const ids = request.url.searchParams.get('ids')?.split(',') ?? [];
    if (ids.length > LIBRARY_BATCH_SIZE) throw new Refusal(422, 'TOO_MANY_IDS');
    return { json: libraryAsked(request).pull(ids) };
  });

  cloud.route('POST /api/sync/library/items', (request) => {
    const { teamId, items } = request.read(pushRequest);
    refuseOtherRoles(request, teamId);
    rules.refuseWhilePaused(teamId);

    // One malformed item refuses the whole batch, and the answer names it.
    const batch = z.array(libraryPushItem).safeParse(items);
    if (!batch.success) {
      // A bad title in the third item is reported as "items.2.title", since the index counts from
      // 0.
      const fields = batch.error.issues.map(({ path }) => ['items', ...path].join('.'));
      throw new Refusal(422, 'INVALID_BODY', { fields });
    }

    // Items are pushed in order and each has its own result. A later one sees what an earlier one
    // wrote, and one that fails does not undo the others.
    const results = batch.data.map((item) => libraryOf(teamId).push(item, rules.full.has(teamId)));
    announce(teamId);
    return { json: { results } };
  });

  cloud.route('DELETE /api/sync/library/items', (request) => {
    const { teamId, ids } = request.read(deleteRequest);
    refuseOtherRoles(request, teamId);

    // Unlike pushing, this works while the church is paused. Ids that are unknown or already
    // deleted change nothing, and are answered as deleted too.
    for (const itemId of ids) libraryOf(teamId).delete(itemId);
    announce(teamId);
    return { json: { results: ids.map((itemId) => ({ itemId, status: 'deleted' })) } };
  });

  cloud.route('GET /api/sync/library/labels', (request) => ({ json: libraryAsked(request).labels }));

  cloud.route('GET /api/sync/library/folders', (request) => ({ json: libraryAsked(request).folders() }));

  cloud.route('POST /api/sync/library/folders', (request) => {
    const { teamId, ops } = request.read(folderRequest);
    refuseOtherRoles(request, teamId);
    rules.refuseWhilePaused(teamId);

    const folders = libraryOf(teamId).changeFolders(ops);
    announce(teamId);
    return { json: folders };
  });

  return { libraryOf, announce, refuseOtherRoles };
}
