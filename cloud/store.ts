import { z } from 'zod';

/** `GET`, for anyone. Answers the catalogue, or a 304 to a caller that has it already. */
export const STORE_CATALOG_PATH = '/api/v1/store/presets';
/** `GET`, for anyone, in the same way. Lists only what the store has now. */
export const STORE_MANIFEST_PATH = '/api/v1/store/manifest';
/** `GET`, for anyone, in the same way. `?platform=desktop` asks for what is meant for this program. */
export const STORE_FEATURED_PATH = '/api/v1/store/featured';
/** `GET` answers what a person has collected on the web site; `?since=` leaves out what is older. */
export const STORE_LIBRARY_PATH = '/api/v1/store/library';

/** `POST`, for whoever is signed in. Answers a `StoreDownloadRecord`. */
export const storeDownloadPath = (storeId: string) =>
  `${STORE_CATALOG_PATH}/${encodeURIComponent(storeId)}/download`;
/** `POST`. A 409 says that it was done before. */
export const storeMarkSyncedPath = (storeId: string) => `${STORE_LIBRARY_PATH}/${storeId}/mark-synced`;

/** How long a signed link can be used. */
export const STORE_LINK_LIFETIME_MS = 15 * 60_000;

const SHA256_HEX = /^[0-9a-f]{64}$/;
const MEDIA_ID = /^[A-Za-z0-9_-]{1,64}$/;

export const isSha256Hex = (value: unknown): value is string =>
  typeof value === 'string' && SHA256_HEX.test(value);

const httpsUrl = z.string().startsWith('https://');
const contentType = z.enum(['verse', 'song', 'slide']);

export type StoreContentType = z.infer<typeof contentType>;

/** The styles under which the catalogue is sorted. */
export const STORE_CATEGORIES = ['modern', 'classic', 'minimal', 'light', 'photo', 'motion'] as const;

const optionalText = z.string().optional().catch(undefined);

/** One design in the catalogue. Only what it cannot be shown or installed without is insisted on. */
const storePresetSchema = z.object({
  id: z.string().min(1),
  name: z.string(),
  contentType,
  version: z.number().catch(1),
  description: z.string().catch(''),
  category: z.string().catch('modern'),
  tags: z.array(z.string()).catch([]),
  featured: z.boolean().catch(false),
  /** A public still, or nothing. */
  thumbnailUrl: z.string().catch(''),
  previewImageUrl: optionalText,
  previewClipUrl: optionalText,
});
export type StorePreset = z.infer<typeof storePresetSchema>;

const storeManifestEntrySchema = z.object({
  id: z.string().min(1),
  name: z.string().catch(''),
  version: z.number().catch(0),
  /** The SHA-256 of the design's bytes. A design without one cannot be compared. */
  checksum: optionalText,
});
export type StoreManifestEntry = z.infer<typeof storeManifestEntrySchema>;

/** A list, or a record that holds it as `presets`. An entry that makes no sense is left out. */
const listOf = <Entry>(entry: z.ZodType<Entry>) =>
  z
    .union([
      z.array(z.unknown()),
      z.object({ presets: z.array(z.unknown()) }).transform(({ presets }) => presets),
    ])
    .transform((entries) => entries.flatMap((value) => entry.safeParse(value).data ?? []));

export const storeCatalogSchema = listOf(storePresetSchema);
export const storeManifestSchema = listOf(storeManifestEntrySchema);

const placedPresetSchema = storePresetSchema.extend({ contentType: contentType.catch('slide') });

const placementSchema = z.object({
  slotId: z.string().catch(''),
  title: optionalText,
  subtitle: optionalText,
  badgeText: optionalText,
  ctaText: optionalText,
  /** A colour or a gradient, as CSS has it. */
  heroGradient: optionalText,
  heroImageUrl: optionalText,
  presets: listOf(placedPresetSchema).catch([]),
});
export type FeaturedPlacement = z.infer<typeof placementSchema>;

/** What the store shows above its catalogue. */
export const storeFeaturedSchema = z.object({
  placements: z
    .object({
      hero_banner: placementSchema.optional().catch(undefined),
      staff_picks: placementSchema.optional().catch(undefined),
    })
    .catch({}),
});

export const storeLibrarySchema = z.object({
  items: z.array(z.object({ presetId: z.string(), syncedToDesktop: z.boolean().catch(false) })),
});

const presetMediaAssetSchema = z.object({
  kind: z.enum(['video', 'image']),
  /** A signed link to a media package. */
  packageUrl: httpsUrl,
  packageSha256: z.string().regex(SHA256_HEX),
});
export type PresetMediaAsset = z.infer<typeof presetMediaAssetSchema>;

/** An entry of a kind that is not known yet is left out, so that newer records still install what is understood. */
const mediaAssetsSchema = z
  .object({ media: z.record(z.string(), z.unknown()) })
  .transform(
    ({ media }) =>
      new Map(
        Object.entries(media).flatMap(([mediaId, entry]) => {
          const asset = MEDIA_ID.test(mediaId) ? presetMediaAssetSchema.safeParse(entry).data : undefined;
          return asset ? [[mediaId, asset] as const] : [];
        }),
      ),
  )
  .catch(() => new Map());

/** Where one design can be had, by links that anyone could use: none of them may reach a log. */
export const storeDownloadSchema = z.object({
  id: z.string(),
  name: z.string(),
  version: z.number(),
  contentType,
  description: z.string().catch(''),
  presetUrl: httpsUrl,
  /** Of the design's bytes as they are sent. */
  presetSha256: z.string().nullish(),
  /** When the first of the links runs out. */
  expiresAt: z.string().refine((time) => !Number.isNaN(Date.parse(time))),
  thumbnailUrl: z.union([httpsUrl, z.literal('')]).nullish(),
  /** By the id that the media library gives each item. */
  assets: mediaAssetsSchema,
});
export type StoreDownloadRecord = z.infer<typeof storeDownloadSchema>;
