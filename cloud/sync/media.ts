import { z } from 'zod';

// The team's photos and videos: /api/sync/media/*. Their bytes go straight to and from object storage, over addresses
// that the web API signs.

const sha256 = z.string().regex(/^[0-9a-f]{64}$/);
/** The id of a file in the media library, and of the recipe of an edited copy. */
const shortId = z.string().regex(/^[0-9a-f]{16}$/);
const size = z.int().nonnegative();

const mediaKind = z.enum(['image', 'video']);
const derivedFrom = z.object({ mediaId: shortId, recipe: shortId });

/** A row of media in the manifest of the team's library. */
export const mediaManifestItem = z.object({
  itemId: z.string(),
  title: z.string(),
  contentHash: sha256,
  byteSize: size,
  deletedAt: z.string().nullable(),
  removedReason: z.string().nullish(),
  media: z.object({
    /** By this id songs, services and designs name the file. It outlives any conversion, so no hash can give it. */
    localId: shortId.nullish(),
    mime: z.string(),
    kind: mediaKind,
    hasThumb: z.boolean(),
    thumbSha256: sha256.nullish(),
    hasProxy: z.boolean(),
    proxySha256: sha256.nullish(),
    rotation: z.number().nullish(),
    aspectBehavior: z.string().nullish(),
    /** Of an edited copy: the file it was made from, and how. */
    derivedFrom: derivedFrom.nullish(),
  }),
});

export type MediaManifestItem = z.infer<typeof mediaManifestItem>;

export const mediaUploadRequest = z.object({
  teamId: z.string(),
  localId: shortId,
  sha256,
  size: size.positive(),
  /** What the sender takes it for. The server looks for itself. */
  mime: z.string().max(100),
  name: z.string().max(500),
  kind: mediaKind,
});

export type MediaUploadRequest = z.infer<typeof mediaUploadRequest>;

/** Asked again for the same file, the server answers the same upload with fresh addresses. */
export const mediaUploadAnswer = z.union([
  /** The team has the file already. */
  z.object({ uploaded: z.literal(true), mediaId: z.string() }),
  z.object({
    uploadSessionId: z.string(),
    partSizeBytes: size.positive(),
    /** A part without an address here is sent another time. */
    parts: z.array(z.object({ partNumber: z.int().positive(), url: z.url() })),
  }),
]);

export const mediaFinalizeRequest = z.object({
  teamId: z.string(),
  uploadSessionId: z.string(),
  /** Of every part, in their order. */
  etags: z.array(z.object({ partNumber: z.int().positive(), etag: z.string() })),
  derivedFrom: derivedFrom.optional(),
});

export type MediaFinalizeRequest = z.infer<typeof mediaFinalizeRequest>;

export const mediaFinalizeAnswer = z.object({ mediaId: z.string() });

export const mediaAbortRequest = z.object({ teamId: z.string(), uploadSessionId: z.string() });

export const mediaAddress = z.object({ url: z.url() });

// The thumbnail and the smaller copy of a video each go up whole, to one address.

export const renditionUploadRequest = z.object({ teamId: z.string(), size: size.positive() });

export const renditionUploadAnswer = z.object({
  /** The cloud has one already. */
  uploaded: z.boolean().optional(),
  url: z.url().optional(),
});

export const renditionFinalizeRequest = z.object({ teamId: z.string(), sha256 });

/** What is left out stays as it is. */
export const mediaDisplayRequest = z.object({
  teamId: z.string(),
  rotation: z.number().optional(),
  aspectBehavior: z.string().optional(),
  name: z.string().min(1).max(500).optional(),
  /** Writes only what has no value yet. */
  onlyIfUnset: z.boolean().optional(),
});

export type MediaDisplayRequest = z.infer<typeof mediaDisplayRequest>;

/** What the server holds now. */
export const mediaDisplayAnswer = z.object({
  rotation: z.number().nullable(),
  aspectBehavior: z.string().nullable(),
  name: z.string().nullish(),
});
