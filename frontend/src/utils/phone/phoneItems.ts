import { z } from 'zod';

/** What a phone has left for this computer, as the cloud stores it. */
type StoredFields = Record<string, unknown>;

const DAY_MS = 24 * 60 * 60 * 1000;

/** No printed line is longer, and comparing titles takes time. */
const MAX_TITLE = 300;

const optionalText = z.string().optional().catch(undefined);

const itemSchema = z.object({
  /** "song", "verse", "sermon", "other", or what a later phone may know. */
  type: z.string().min(1).catch('other'),
  title: z
    .string()
    .catch('')
    .transform((title) => title.trim().slice(0, MAX_TITLE)),
  order: z.number().catch(0),
  /** The title is that of a song in the library, as the phone had it. */
  matchedFromLibrary: z.boolean().optional().catch(undefined),
  /** "high", "medium" or "low". */
  matchConfidence: optionalText,
  /** As it was printed. */
  originalText: optionalText.transform((text) => text?.slice(0, MAX_TITLE)),
});

/** A line of a printed order of service, which a phone has photographed. */
export type ScannedItem = z.infer<typeof itemSchema> & { id: string };

export function readScannedItem(id: string, fields: StoredFields): ScannedItem {
  return { id, ...itemSchema.parse(fields) };
}

const placementSchema = z.object({
  kind: z.enum(['end', 'before_song', 'at_sermon_slot']),
  songTitle: z.string().catch(''),
});
/** Where in the service the slides of a sermon go. */
export type SermonPlacement = z.infer<typeof placementSchema>;

const captureSchema = z.object({
  sermonNotes: z.string().regex(/\S/),
  title: optionalText,
  placement: placementSchema.optional().catch(undefined),
});

/** Notes of a sermon, photographed or typed on a phone. */
export type SermonCapture = z.infer<typeof captureSchema> & { id: string };

/** Null without notes. */
export function readSermonCapture(id: string, fields: StoredFields): SermonCapture | null {
  const { success, data } = captureSchema.safeParse(fields);
  return success ? { id, ...data } : null;
}

/** What nobody has taken within a day was meant for a service that is over. */
export function isExpired({ expireAt, createdAt }: StoredFields, now: number): boolean {
  if (expireAt instanceof Date) return expireAt.getTime() <= now;
  return now - Date.parse(String(createdAt)) > DAY_MS;
}
