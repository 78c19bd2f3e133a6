import { z } from 'zod';
import { isScriptureKind } from '../timeline/slideKinds';

// The record of one service: what aired and when, and the running order. It holds ids, titles, kinds and verse
// references. Lyrics, verse texts and speech have no field here, and a field that is not listed is refused.

export const SERVICE_RECORD_SCHEMA_VERSION = 1;
export const SERVICE_RECORD_END_REASONS = ['quiet', 'app-quit'] as const;
export const MAX_TITLE_LENGTH = 200;
export const MAX_SNAPSHOT_ITEMS = 500;
export const MAX_CHECK_RUN_KEYS = 20_000;

const MAX_SLIDE_COUNT = 10_000;
const LATEST_DATE_MS = 8_640_000_000_000_000;

const text = (form: RegExp) => z.string().regex(form);

export const timestampSchema = z.int().min(0).max(LATEST_DATE_MS);
const boundedIdSchema = text(/^[\w.:-]{1,128}$/);
export const teamIdSchema = boundedIdSchema.nullable();
export const checkRunKeysSchema = z.array(text(/^[0-9a-f]{16}$/)).max(MAX_CHECK_RUN_KEYS);

/** A book, chapters and verses, and perhaps a translation: no room for a lyric or a verse to pass as one. */
const verseReferenceSchema = text(
  /^([1-4] ?)?\p{L}[\p{L}\p{M} .'’()-]{0,39}\d[\d :.,;–-]{0,40}[a-c]?( ?\(?[\p{Lu}\d]{2,12}\)?)?$/u,
);

export const airedEntrySchema = z
  .strictObject({
    /** When the slide went on air. */
    at: timestampSchema,
    slideId: boundedIdSchema,
    /** Null for a slide that stands alone. */
    groupId: boundedIdSchema.nullable(),
    kind: text(/^[A-Za-z][A-Za-z-]{0,39}$/),
    ref: verseReferenceSchema.optional(),
    version: text(/^[\p{L}\p{N}][\p{L}\p{N} ._-]{0,39}$/u).optional(),
    translationSource: z.enum(['local', 'online']).optional(),
    /** False only for a translation in the public domain. */
    licensed: z.boolean().optional(),
  })
  .refine(({ kind, ref, version, translationSource, licensed }) => {
    const isAboutVerse = [ref, version, translationSource, licensed].some((field) => field !== undefined);
    return !isAboutVerse || (isScriptureKind(kind) && ref !== undefined);
  });

const snapshotItemSchema = z.strictObject({
  /** A top-level group, or a slide that stands alone. */
  id: boundedIdSchema,
  kind: z.enum(['song', 'scripture', 'sermon', 'media', 'slides', 'slide']),
  /** Null for a lyric slide that stands alone: its title can be its words. */
  title: z.string().max(MAX_TITLE_LENGTH).nullable(),
  slideCount: z.int().min(0).max(MAX_SLIDE_COUNT),
});

export const timelineSnapshotSchema = z.strictObject({
  takenAt: timestampSchema,
  items: z.array(snapshotItemSchema).max(MAX_SNAPSHOT_ITEMS),
});

export type ServiceEndReason = (typeof SERVICE_RECORD_END_REASONS)[number];
export type AiredEntry = z.infer<typeof airedEntrySchema>;
export type SnapshotItem = z.infer<typeof snapshotItemSchema>;
export type TimelineSnapshot = z.infer<typeof timelineSnapshotSchema>;

export interface Sitting {
  startedAt: number;
  endedAt: number;
}

export interface ServiceRecord {
  schemaVersion: typeof SERVICE_RECORD_SCHEMA_VERSION;
  id: string;
  status: 'open' | 'finalized';
  /** The day on this computer when the record was made. */
  localDate: string;
  startedAt: number;
  endedAt: number | null;
  endReason: ServiceEndReason | null;
  /** Whether the sitting was long enough for a service; null when nobody can say. */
  countsAsService: boolean | null;
  /** One for each time that the record was ended. */
  sittings: Sitting[];
  aired: AiredEntry[];
  snapshot: TimelineSnapshot | null;
  launchId: string;
  /** Null for a guest; absent when the church is not known. */
  teamId?: string | null;
  /** How many songs and verses aired whose words are not all among the run keys; absent when never counted. */
  uncheckedAirings?: number;
  /** The hashed words of every song and verse that was on screen; absent when none were captured. */
  checkRunKeys?: string[];
}

const accepts =
  <Value>(schema: z.ZodType<Value>) =>
  (value: unknown): value is Value =>
    schema.safeParse(value).success;

export const isBoundedId = accepts(boundedIdSchema);
export const isValidTeamId = accepts(teamIdSchema);
export const isValidUncheckedAirings = accepts(z.int().min(0));
export const isValidVerseReference = accepts(verseReferenceSchema);
export const isValidAiredEntry = accepts(airedEntrySchema);
export const isValidTimelineSnapshot = accepts(timelineSnapshotSchema);
export const isValidCheckRunKeys = accepts(checkRunKeysSchema);
