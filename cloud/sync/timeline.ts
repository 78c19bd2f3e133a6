import { z } from 'zod';
import { TIMELINE_MAX_CHECKLIST_ENTRIES } from './limits';

// The services of one seat: /api/sync/{seatId}/*.

const contentHash = z.string().regex(/^[0-9a-f]{64}$/);
const revision = z.int().nonnegative();
const wallTime = z.int().nullable();

/** How far a service has come, item by item. Only ids, states and numbers travel, never a title. */
const checklistEntry = z.object({
  itemId: z.string(),
  groupId: z.string().nullable(),
  state: z.enum(['PENDING', 'ACTIVE', 'DONE', 'PARTIAL']),
  setBy: z.enum(['user', 'follower', 'auto']),
  firstActiveWallMs: wallTime,
  lastActiveWallMs: wallTime,
  /** How much of the item was heard, from 0 to 1. */
  coverage: z.number().min(0).max(1).nullable(),
  airedChildIds: z.array(z.string().min(1)).optional(),
});

export type ChecklistEntry = z.infer<typeof checklistEntry>;

/** What is known of one saved service without its body. There is one for each day on which the seat saved. */
const timelineEntry = z.object({
  timelineId: z.string(),
  schemaVersion: z.int(),
  revision,
  contentHash: z.string(),
  /** The local date, as in 2026-09-06. */
  serviceDate: z.string(),
  title: z.string(),
  itemCount: z.int(),
  slideCount: z.int(),
  byteSize: z.int(),
  hasOmittedScripture: z.boolean(),
  createdAt: z.string().nullable(),
  updatedAt: z.string().nullable(),
  /** Set on a tombstone. */
  deletedAt: z.string().nullable(),
});

export type TimelineEntry = z.infer<typeof timelineEntry>;

export const seatManifest = z.object({
  /** The service that the seat works on. */
  current: z.object({
    timelineId: z.string().nullable(),
    revision: revision.nullish(),
    contentHash: z.string().nullish(),
  }),
  /** Moves with every write to the seat, by whomever. */
  seatRevision: revision,
  /** All services of the seat, tombstones included. */
  timelines: z.array(timelineEntry),
});

export type SeatManifest = z.infer<typeof seatManifest>;

export const pulledTimeline = z.object({
  ...timelineEntry.shape,
  body: z.string(),
  /** One that cannot be read must not cost the service. */
  checklist: z.array(checklistEntry).optional().catch(undefined),
});

export type PulledTimeline = z.infer<typeof pulledTimeline>;

export const timelinePushRequest = z.object({
  teamId: z.string(),
  /** The live claim of the seat, without which the server accepts no write. */
  connectionId: z.string(),
  /** Null for a new entry. */
  timelineId: z.string().nullable(),
  baseRevision: revision,
  /** Stays the same when a push is repeated, so that the repeat changes nothing. */
  pushId: z.string().min(1),
  contentHash,
  serviceDate: z.iso.date(),
  title: z.string().max(120),
  itemCount: z.int().nonnegative(),
  slideCount: z.int().nonnegative(),
  hasOmittedScripture: z.boolean(),
  makeCurrent: z.boolean(),
  body: z.string(),
  /** Beside the body, and not part of its hash. */
  checklist: z.array(checklistEntry).max(TIMELINE_MAX_CHECKLIST_ENTRIES).optional(),
});

export type TimelinePushRequest = z.infer<typeof timelinePushRequest>;

export const acceptedTimelinePush = z.object({
  timelineId: z.string(),
  revision,
  contentHash: z.string(),
  seatRevision: revision,
  /** The server held exactly this body already. */
  noop: z.boolean(),
});

export type AcceptedTimelinePush = z.infer<typeof acceptedTimelinePush>;

/** Why a push based on an older revision was refused, and what the server holds instead. */
export const timelineRevisionConflict = z.object({
  code: z.literal('REVISION_CONFLICT'),
  current: z.object({ timelineId: z.string(), revision, contentHash: z.string() }),
  seatRevision: revision,
});

export type TimelineRevisionConflict = z.infer<typeof timelineRevisionConflict>;
