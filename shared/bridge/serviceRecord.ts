import { z } from 'zod';
import {
  airedEntrySchema,
  checkRunKeysSchema,
  SERVICE_RECORD_END_REASONS,
  type ServiceRecord,
  teamIdSchema,
  timelineSnapshotSchema,
  timestampSchema,
} from '../serviceRecord/serviceRecord';
import { invoke, type Result, refusing } from './contract';

const openRequest = z.strictObject({
  at: timestampSchema,
  snapshot: timelineSnapshotSchema.optional(),
  /** The church that is signed in; null for a guest. */
  teamId: teamIdSchema.optional(),
});

const appendRequest = z.strictObject({
  entry: airedEntrySchema,
  snapshot: timelineSnapshotSchema.optional(),
  teamId: teamIdSchema.optional(),
  /** The hashed words that were on screen. */
  checkRunKeys: checkRunKeysSchema.optional(),
  /** Not all of the words could be hashed. */
  uncheckedAiring: z.boolean().optional(),
  /** Nobody showed the slide: a loop went on to it, or it was edited. Only its words are kept. */
  isByItself: z.boolean().optional(),
});

const flushRequest = z.strictObject({ snapshot: timelineSnapshotSchema.optional() });

const finalizeRequest = z.strictObject({
  endedAt: timestampSchema,
  endReason: z.enum(SERVICE_RECORD_END_REASONS),
  countsAsService: z.boolean().optional(),
  startedAt: timestampSchema.optional(),
});

const listRequest = z.strictObject({
  status: z.enum(['open', 'finalized']).optional(),
  localDate: z.stringFormat('date', /^\d{4}-\d{2}-\d{2}$/).optional(),
  limit: z.int().min(1).max(200).optional(),
});

export type OpenRequest = z.infer<typeof openRequest>;
export type AppendRequest = z.infer<typeof appendRequest>;
export type FlushRequest = z.infer<typeof flushRequest>;
export type FinalizeRequest = z.infer<typeof finalizeRequest>;
export type ListRequest = z.infer<typeof listRequest>;

export interface AppendOutcome {
  /** Null when a slide that came by itself found no service under way. */
  recordId: string | null;
  /** False also for a slide that was presented again while it stayed on screen, and when the record is full. */
  appended: boolean;
  /** The record is full. */
  dropped: boolean;
}

export const serviceRecordChannels = {
  open: invoke('serviceRecord:open', refusing('Invalid service record open request', openRequest)).returns<
    Result<{ record: ServiceRecord }>
  >(),
  /** Opens a record when none is open. */
  append: invoke('serviceRecord:append', refusing('Invalid aired entry', appendRequest)).returns<
    Result<AppendOutcome>
  >(),
  /** Makes the open record durable. */
  flush: invoke(
    'serviceRecord:flush',
    refusing('Invalid service record flush request', flushRequest).nullish(),
  ).returns<Result<{ recordId: string | null }>>(),
  /** Answers the record that the service is in from then on, or null when none was open. */
  finalize: invoke(
    'serviceRecord:finalize',
    refusing('Invalid service record finalize request', finalizeRequest),
  ).returns<Result<{ record: ServiceRecord | null }>>(),
  /** Ends a record that an earlier launch left open. */
  finalizeStale: invoke('serviceRecord:finalizeStale').returns<Result<{ finalized: number }>>(),
  /** The newest first. */
  list: invoke(
    'serviceRecord:list',
    refusing('Invalid service record list request', listRequest).nullish(),
  ).returns<Result<{ records: ServiceRecord[] }>>(),
};
