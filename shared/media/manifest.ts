import { z } from 'zod';

const originSchema = z.enum(['user', 'store', 'sample']);
const normalizeStateSchema = z.enum(['pending', 'compliant', 'done', 'failed']);
const fpsChoiceSchema = z.enum(['keep60', 'to30']);
const quantity = z.number().nonnegative();

const partSchema = z.object({
  // A bare name, because it is joined to the item's folder and manifests also arrive in packages.
  file: z.string().regex(/^(?!\.{1,2}$)[^/\\\0]+$/),
  bytes: quantity,
  sha256: z
    .string()
    .regex(/^[0-9a-f]{64}$/)
    .nullable(),
});

const videoFactsSchema = z.object({
  width: quantity,
  height: quantity,
  fps: quantity,
  codec: z.string(),
  bitDepth: quantity,
  durationMs: quantity,
  bitrateBps: quantity,
  audioCodec: z.string().nullable(),
  hdr: z.boolean(),
  /** Read and written through `readVideoAlpha` and `withVideoAlpha`. */
  alpha: z.boolean().optional(),
  canBeTransparent: z.boolean().optional(),
});

const normalizeSchema = z.object({
  state: normalizeStateSchema,
  encoder: z.string().nullable(),
  failReason: z.string().nullable(),
  attempts: quantity,
  fpsChoice: fpsChoiceSchema.nullable(),
});

const videoSchema = videoFactsSchema.extend({ normalize: normalizeSchema });

const derivedFromSchema = z.object({
  mediaId: z.string().min(1),
  recipe: z.string().min(1),
  adjust: z.record(z.string(), z.unknown()),
  localOnly: z.boolean().optional(),
});

// `display` and `derivedFrom` are checked when they are read, so a bad value there never costs an item its name.
const manifestSchema = z.object({
  schemaVersion: z.literal(1),
  name: z.string(),
  parts: z.object({ master: partSchema, proxy720: partSchema.optional(), poster: partSchema.optional() }),
  display: z.object({ rotation: z.unknown().optional(), aspectBehavior: z.unknown().optional() }).optional(),
  video: videoSchema.optional(),
  origin: originSchema.optional(),
  derivedFrom: z.unknown().optional(),
});

export type MediaOrigin = z.infer<typeof originSchema>;
export type NormalizeState = z.infer<typeof normalizeStateSchema>;
export type FpsChoice = z.infer<typeof fpsChoiceSchema>;
export type ManifestPart = z.infer<typeof partSchema>;
export type VideoInfo = z.infer<typeof videoFactsSchema>;
export type NormalizeBlock = z.infer<typeof normalizeSchema>;
export type ManifestVideo = z.infer<typeof videoSchema>;
export type ManifestDerivedFrom = z.infer<typeof derivedFromSchema>;
/** The `item.json` of an item folder; see docs/media-library.md. */
export type MediaItemManifest = z.infer<typeof manifestSchema>;
export type ManifestPartKind = keyof MediaItemManifest['parts'];

export function isMediaItemManifest(value: unknown): value is MediaItemManifest {
  return manifestSchema.safeParse(value).success;
}

export function isVideoInfo(value: unknown): value is VideoInfo {
  return videoFactsSchema.safeParse(value).success;
}

export function isMediaOrigin(value: unknown): value is MediaOrigin {
  return originSchema.options.some((origin) => origin === value);
}

export function isNormalizeState(value: unknown): value is NormalizeState {
  return normalizeStateSchema.options.some((state) => state === value);
}

/** No further job will replace the master. */
export function isSettledNormalizeState(value: unknown): value is Exclude<NormalizeState, 'pending'> {
  return isNormalizeState(value) && value !== 'pending';
}

/** The master was found, or made, fit for every computer. */
export function playsEverywhere(state: NormalizeState | undefined): boolean {
  return state === 'compliant' || state === 'done';
}

export function isFpsChoice(value: unknown): value is FpsChoice {
  return fpsChoiceSchema.options.some((choice) => choice === value);
}

export function readDerivedFrom(
  manifest: MediaItemManifest | null | undefined,
): ManifestDerivedFrom | undefined {
  if (manifest?.derivedFrom === undefined) return undefined;

  return derivedFromSchema.safeParse(manifest.derivedFrom).data;
}

export function freshNormalizeBlock(state: NormalizeState): NormalizeBlock {
  return { state, encoder: null, failReason: null, attempts: 0, fpsChoice: null };
}

/** The video block of an item that this computer has not probed yet. */
export function placeholderVideoInfo(state: NormalizeState): ManifestVideo {
  return {
    width: 0,
    height: 0,
    fps: 0,
    codec: '',
    bitDepth: 8,
    durationMs: 0,
    bitrateBps: 0,
    audioCodec: null,
    hdr: false,
    normalize: freshNormalizeBlock(state),
  };
}

/** For a video that has to be judged afresh. The frame-rate answer is the operator's, so it is carried over. */
export function pendingVideoBlock(video: ManifestVideo = placeholderVideoInfo('pending')): ManifestVideo {
  return { ...video, normalize: { ...freshNormalizeBlock('pending'), fpsChoice: video.normalize.fpsChoice } };
}
