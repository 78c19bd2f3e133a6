import { z } from 'zod';

// The team's library: /api/sync/library/*

const contentHash = z.string().regex(/^[0-9a-f]{64}$/);
const revision = z.int().nonnegative();

/** One item of the team's library, or its tombstone. Rows of media carry more: see `mediaManifestItem`. */
const libraryManifestItem = z.looseObject({
  itemId: z.string(),
  kind: z.string(),
  contentHash: z.string(),
  deletedAt: z.string().nullable(),
  /** "copyright" when support took the item down; nothing else means that. */
  removedReason: z.string().nullish(),
});

export type LibraryManifestItem = z.infer<typeof libraryManifestItem>;

export const libraryManifestPage = z.object({
  items: z.array(libraryManifestItem),
  /** The same on every page. */
  teamLibraryRevision: revision,
  /** The client's revision is older than the tombstones that the server still has. */
  fullResyncRequired: z.boolean(),
  /** Missing from a server without labels or folders. */
  labelsRevision: revision.optional(),
  foldersRevision: revision.optional(),
  nextCursor: z.string().nullish(),
});

export type LibraryManifestPage = z.infer<typeof libraryManifestPage>;

const libraryPulledItem = z.object({
  itemId: z.string(),
  kind: z.string(),
  schemaVersion: z.int(),
  bodyVersion: z.int(),
  body: z.string(),
  contentHash: z.string(),
  title: z.string(),
  revision,
  teamRevision: revision,
  /** The item of which this one is a conflicted copy. */
  conflictOf: z.string().nullable(),
});

export type LibraryPulledItem = z.infer<typeof libraryPulledItem>;

export const libraryPullAnswer = z.object({
  items: z.array(libraryPulledItem),
  missing: z.array(
    z.object({
      itemId: z.string(),
      /** "tombstoned" for a deleted item. */
      code: z.string().nullish(),
      removedReason: z.string().nullish(),
    }),
  ),
});

export type LibraryPullAnswer = z.infer<typeof libraryPullAnswer>;

/** The server refuses a whole batch for one item outside these limits. */
export const libraryPushItem = z.object({
  /** Stays the same when a push is repeated, so that the repeat changes nothing. */
  pushId: z.string().min(1).max(100),
  /** Null for a new item. */
  itemId: z.string().max(100).nullable(),
  /** Of a new item only: by these the server may find that the team has it already. */
  matchKeys: z.array(z.string().max(200)).max(3).optional(),
  baseRevision: revision,
  kind: z.enum(['song', 'slide', 'preset']),
  bodyVersion: revision,
  contentHash,
  title: z.string().max(200),
  hasOmittedScripture: z.boolean(),
  conflictOf: z.string().max(100).nullable(),
  body: z.string(),
  editedAt: z.string().optional(),
});

export type LibraryPushItem = z.infer<typeof libraryPushItem>;

const libraryPushResult = z.object({
  pushId: z.string(),
  /** ok, noop, conflict, deleted, too_large, storage_full, invalid or forbidden; a newer server may say more. */
  status: z.string(),
  itemId: z.string().nullish(),
  revision: revision.optional(),
  teamRevision: revision.optional(),
  contentHash: z.string().optional(),
  /** With a conflict: what the server holds. */
  current: z.object({ contentHash: z.string(), revision }).optional(),
  /** With an invalid item: why. */
  code: z.string().nullish(),
});

export type LibraryPushResult = z.infer<typeof libraryPushResult>;

export const libraryPushAnswer = z.object({ results: z.array(libraryPushResult) });

/** "forbidden" marks a refused delete; every other status counts as deleted. */
export const libraryDeleteAnswer = z.object({
  results: z.array(z.object({ itemId: z.string(), status: z.string() })),
});

export const libraryLabels = z.object({
  labelsRevision: revision,
  labels: z.array(
    z.object({
      labelId: z.string(),
      name: z.string(),
      color: z.string(),
      icon: z.string().optional(),
      sortOrder: z.number(),
    }),
  ),
  assignments: z.array(z.object({ itemId: z.string(), labelIds: z.array(z.string()) })),
});

export type LibraryLabels = z.infer<typeof libraryLabels>;

export const mediaFolderList = z.object({
  foldersRevision: revision,
  folders: z.array(z.object({ folderId: z.string(), name: z.string(), parentId: z.string().nullable() })),
  placements: z.array(z.object({ mediaId: z.string(), folderId: z.string() })),
});

export type MediaFolderList = z.infer<typeof mediaFolderList>;
