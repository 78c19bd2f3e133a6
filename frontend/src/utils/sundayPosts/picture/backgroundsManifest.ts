import { LETTERING_LOOK_IDS } from '@cloud/sundayPosts';
import { isRecord } from '@shared/utils/isRecord';
import { z } from 'zod';
import { PICTURE_LIGHTS } from './lumaMap';
import { POST_SIZES, type PostSizeId, WORDS_SPOT_IDS, type WordsSpotId } from './postPicture';

// The list of the background pictures that posts may have. A bad entry costs only itself.

const id = z.string().regex(/^[a-z0-9][a-z0-9-]{0,63}$/);
const filePath = z.string().regex(/^[\w-]+(\/[\w-]+)*\.(jpg|webp)$/);
const luminance = z.number().min(0).max(1);

const lumaSchema = z
  .object({
    cols: z.int().min(1),
    rows: z.int().min(1),
    mean: z.array(luminance),
    p90: z.array(luminance),
    p10: z.array(luminance).optional(),
  })
  .refine(({ cols, rows, mean, p90, p10 = mean }) =>
    [mean, p90, p10].every(({ length }) => length === cols * rows),
  );

const isSpot = (value: unknown): value is WordsSpotId => WORDS_SPOT_IDS.some((spot) => spot === value);

const fileOf = (size: PostSizeId) =>
  z.object({
    path: filePath,
    width: z.literal(POST_SIZES[size].width),
    height: z.literal(POST_SIZES[size].height),
    light: z.enum(PICTURE_LIGHTS),
    saturation: luminance,
    luma: lumaSchema,
    /** Where the words stand best. */
    wordsSpot: z.enum(WORDS_SPOT_IDS).optional().catch(undefined),
    /** Where something is that words must not cover. */
    wordsAvoid: z
      .array(z.unknown())
      .transform((spots) => [...new Set(spots.filter(isSpot))])
      .transform((spots) => (spots.length > 0 ? spots : undefined))
      .optional()
      .catch(undefined),
  });

const backgroundSchema = z.object({
  id,
  /** Pictures that look alike. */
  family: z.string().min(1),
  tags: z.array(z.string()),
  files: z.object({ square: fileOf('square'), tall: fileOf('tall'), story: fileOf('story') }),
  style: id.optional().catch(undefined),
});

const styleSchema = z.object({
  key: id,
  name: z.string().refine((name) => name.trim() !== ''),
  /** The lettering that goes with it. */
  look: z.enum(LETTERING_LOOK_IDS),
  /** The background that stands for it. */
  cover: z.string(),
});

const manifestSchema = z.object({
  version: z.literal(1),
  generatedAt: z.string(),
  backgrounds: z.array(z.unknown()),
  styles: z.array(z.unknown()).optional(),
});

export type ManifestBackground = z.infer<typeof backgroundSchema>;
export type ManifestStyle = z.infer<typeof styleSchema>;

export interface BackgroundsManifest {
  backgrounds: ManifestBackground[];
  /** Absent where the manifest has no list of them. */
  styles?: ManifestStyle[];
}

/** Null for a document that is no manifest. `rejected` names the entries that were left out. */
export function parseBackgroundsManifest(
  document: unknown,
): { manifest: BackgroundsManifest; rejected: string[] } | null {
  const read = manifestSchema.safeParse(document);
  if (!read.success) return null;

  const found = keepGood(read.data.backgrounds, backgroundSchema, 'id');
  if (found.good.size === 0 && read.data.backgrounds.length > 0) return null;
  if (!read.data.styles) {
    return { manifest: { backgrounds: withStyles(found.good, new Map()) }, rejected: found.rejected };
  }

  const coveredStyle = styleSchema.refine(({ cover }) => found.good.has(cover));
  const styles = keepGood(read.data.styles, coveredStyle, 'key');
  return {
    manifest: { backgrounds: withStyles(found.good, styles.good), styles: [...styles.good.values()] },
    rejected: [...found.rejected, ...styles.rejected.map((label) => `style:${label}`)],
  };
}

/** The valid entries by their ids; the first has an id that is given twice. */
function keepGood<Key extends string, Entry extends Record<Key, string>>(
  entries: readonly unknown[],
  schema: z.ZodType<Entry>,
  key: Key,
): { good: Map<string, Entry>; rejected: string[] } {
  const good = new Map<string, Entry>();
  const rejected: string[] = [];
  for (const [position, entry] of entries.entries()) {
    const read = schema.safeParse(entry);
    if (read.success && !good.has(read.data[key])) good.set(read.data[key], read.data);
    else rejected.push(isRecord(entry) && typeof entry[key] === 'string' ? entry[key] : `#${position}`);
  }
  return { good, rejected };
}

function withStyles(
  backgrounds: ReadonlyMap<string, ManifestBackground>,
  styles: ReadonlyMap<string, unknown>,
): ManifestBackground[] {
  return [...backgrounds.values()].map(({ style, ...background }) => ({
    ...background,
    ...(style && styles.has(style) && { style }),
  }));
}
